using System.Runtime.CompilerServices;
using Engine.Memory;

namespace Framework.World;

/// <summary>When a group of actions that run at once fails.</summary>
public enum ActionParallelPolicy { FailIfOneFailed, SuccessIfOneSucceed }

/// <summary>What a sequence of actions is run for.</summary>
[Flags]
public enum ActionSequenceOptions
{
    ForExecuting = 1,
    ForTesting = 2,
    /// <summary>A failure inside the sequence doesn't affect its parent.</summary>
    NotAffect = 4,
    Unknown = 8,
}

[Flags]
public enum RoutineOptions
{
    IgnoreCannotAttack = 1,
    CannotBeInterrupted = 2,
}

/// <summary>Whether a routine is run, or only tested to find out if it could run.</summary>
public enum LaunchIntent { Normal, Testing }

/// <summary>The entity that a track runs on.</summary>
public enum NativeTrackBelongType { Master, Target, Launcher }

/// <summary>The entity that a track runs on, or that one's parent or group, in one byte.</summary>
public readonly record struct NativeTrackBelongs
{
    public const int RelationMask = 15;

    private readonly byte _value;

    public NativeTrackBelongs(NativeTrackBelongType type, EntityRelation relation) =>
        _value = (byte)((int)type * (RelationMask + 1) + (int)relation);

    public NativeTrackBelongType Type => (NativeTrackBelongType)(_value >> 4);

    public EntityRelation Relation => (EntityRelation)(_value & RelationMask);
}

/// <summary>A track of a compiled routine: its slots in the list of actions, and the entity that it runs on.</summary>
public readonly struct NativeTrackStatic
{
    public const int Bytes = 8;

    public readonly IndexScope Nodes;
    public readonly NativeTrackBelongs Belongs;
    private readonly byte start;
    private readonly byte options;
    private readonly byte require;

    public NativeTrackStatic(int index, int count, int start, NativeTrackBelongType type, EntityRelation relation,
        ActionSequenceOptions options, EntityRequireLevel require)
    {
        Nodes = new(index, count);
        Belongs = new(type, relation);
        this.start = (byte)start;
        this.options = (byte)options;
        this.require = (byte)require;
    }

    /// <summary>The number of slots for the conditions, which come first.</summary>
    public int Start => start;

    /// <summary>The state that the track's entity must have for the track to continue.</summary>
    public EntityRequireLevel Require => (EntityRequireLevel)require;

    public bool CanExecute(LaunchIntent intent) => HasOptions((ActionSequenceOptions)(1 << (int)intent));

    public bool HasOptions(ActionSequenceOptions asked) => ((int)asked & options) != 0;
}

/// <summary>A compiled routine: up to 32 tracks and their settings.</summary>
public struct NativeRoutineData
{
    public const int MAX_TRACK = 32;
    public const int TRACK_END = MAX_TRACK * NativeTrackStatic.Bytes;

    private Tracks _tracks;

    public ActionParallelPolicy Policy;
    public int Count;
    /// <summary>
    /// The priority of a solo routine; 0 for others. A master runs only one at a time, the one with the highest priority.
    /// </summary>
    public int SoloPriority;
    /// <summary>The number of instances that one launcher may run at once.</summary>
    public int MaxInstance;
    public RoutineOptions Options;

    public readonly NativeTrackStatic this[int index] =>
        (uint)index < (uint)Count ? _tracks[index] : throw new IndexOutOfRangeException();

    public void Add(NativeTrackStatic track)
    {
        if (Count >= MAX_TRACK)
            throw new OutOfMemoryException();
        _tracks[Count++] = track;
    }

    public readonly bool HasOptions(RoutineOptions options) => (Options & options) != 0;

    [InlineArray(MAX_TRACK)]
    private struct Tracks
    {
        private NativeTrackStatic _00;
    }
}
