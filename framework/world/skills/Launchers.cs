using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

[Flags]
public enum RoutineLauncherStatus
{
    Disabled = 1,

    /// <summary>The skill's conditions have been checked at least once. Before that they can't let it be launched.</summary>
    Checked = 2,
}

/// <summary>The state of a skill on the entity that launches it.</summary>
public struct RoutineLauncher : IEntityComponent
{
    /// <summary>The frames until the skill can be launched again.</summary>
    public int CoolingDown;

    /// <summary>The priority among a unit's skills. The highest is launched first.</summary>
    public int Priority;
    public int SoloPriority;
    public RoutineLauncherStatus Status;

    /// <summary>The index of the skill's template.</summary>
    public int RoutineIndex;

    public readonly bool Active => CoolingDown < 1 && !HasStatus(RoutineLauncherStatus.Disabled);

    public readonly bool IsSolo => SoloPriority > 0;

    public readonly bool HasStatus(RoutineLauncherStatus status) => (Status & status) != 0;

    public void SetStatus(RoutineLauncherStatus status, bool value) => Status = value ? Status | status : Status & ~status;
}

/// <summary>A request to launch a skill in a certain frame. The last request counts.</summary>
public struct LauncherInput : IEntityComponent
{
    public const int MAX_TAR = 8;

    private Targets _targets;

    /// <summary>The frame in which the skill reads the request.</summary>
    public int Frame;

    /// <summary>The entity that the skill acts for, which must be alive.</summary>
    public EntityAbbr Master;
    public int Count;
    public OperationType Operation;

    /// <summary>The point or direction, or the bytes of the tiles.</summary>
    public float4 Vector;

    public readonly TiledRect Rect => Unsafe.BitCast<float4, TiledRect>(Vector);

    /// <summary>The input that the skill copies to its blackboard: a vector or tiles.</summary>
    public readonly float4 InputVector => Vector;

    public readonly EntityAbbr this[int index] => (uint)index < (uint)Count ? _targets[index] : throw new IndexOutOfRangeException();

    public readonly bool HasInput(int frame) => Frame == frame;

    public void Launch(EntityAbbr master, int frame, float4 vector, EntityAbbr target) =>
        Launch(master, frame, vector, target.IsNull ? [] : [target]);

    /// <summary>Requests a launch. Only the first eight targets are kept.</summary>
    public void Launch(EntityAbbr master, int frame, float4 vector, ReadOnlySpan<EntityAbbr> targets)
    {
        Master = master;
        Frame = frame;
        Vector = vector;
        Operation = OperationType.Free;
        Count = Math.Min(targets.Length, MAX_TAR);
        _targets = default;
        targets[..Count].CopyTo(_targets);
    }

    /// <inheritdoc cref="Launch(EntityAbbr, int, float4, ReadOnlySpan{EntityAbbr})"/>
    public void Launch(EntityAbbr master, int frame, TiledRect rect, ReadOnlySpan<EntityAbbr> targets)
    {
        Launch(master, frame, Unsafe.BitCast<TiledRect, float4>(rect), targets);
        Operation = OperationType.Rect;
    }

    public void AddTarget(EntityAbbr target)
    {
        if (Count >= MAX_TAR)
            throw new OutOfMemoryException();
        _targets[Count++] = target;
    }

    [InlineArray(MAX_TAR)]
    private struct Targets
    {
        private EntityAbbr _00;
    }
}

/// <summary>The actions that must succeed before a skill is launched, and the entity that they are run for.</summary>
public record struct LauncherCondition(EventExecutorType Checker, IndexScope Index) : IEntityComponent;

/// <summary>A running routine of a launcher.</summary>
public record struct LaunchedRoutine(VersionedIndex Index) : IEntityBufferElement;

/// <summary>The only solo routine that an entity runs. A new one replaces it only with a higher priority.</summary>
public struct SoloTaskComponent : IEntityComponent
{
    /// <summary>The running routine, or 0.</summary>
    public int SoloInstance;
    public int Priority;

    public readonly bool IsIdle => SoloInstance == 0;

    public readonly bool IsExecuting(int instance) => SoloInstance == instance;

    public void Clear() => this = default;

    /// <summary>Clears the component if it still belongs to this routine. Several jobs may do so at once.</summary>
    public void ResetByExecuting(int instance)
    {
        if (Interlocked.CompareExchange(ref SoloInstance, 0, instance) == instance)
            Priority = 0;
    }
}
