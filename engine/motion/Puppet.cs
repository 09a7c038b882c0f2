using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>The parts of one object that a set of clips moves.</summary>
internal sealed class Puppet(Transform root)
{
    private readonly Dictionary<AnimationClip, int[]> _clips = [];
    private readonly List<(Joint Joint, JointValues Values)> _joints = [];
    private readonly Dictionary<string, int> _byName = [];
    private Pose[] _now = [];
    private Pose[] _from = [];

    /// <summary>Parts that the object lacks stay out, since one clip serves models of several kinds.</summary>
    public void Add(AnimationClip clip)
    {
        if (_clips.ContainsKey(clip))
            return;
        var joints = new int[clip.Tracks.Length];
        for (var i = 0; i < joints.Length; i++)
        {
            var track = clip.Tracks[i];
            joints[i] = track.Keys.Length == 0 ? -1 : FindJoint(track.Part);
            if (joints[i] >= 0)
                _joints[joints[i]] = _joints[joints[i]] with { Values = _joints[joints[i]].Values | (JointValues)(1 << (int)track.Value) };
        }
        if (joints.Length > 0 && Array.TrueForAll(joints, joint => joint < 0))
            ConsoleLog.Warning($"The clip {clip} moves nothing: {root} has none of its parts.");
        _clips.Add(clip, joints);
        _now = new Pose[_joints.Count];
        Array.Fill(_now, Pose.Rest);
        _from = new Pose[_joints.Count];
    }

    /// <summary>What is shown now becomes the pose that the next ones are mixed with.</summary>
    public void BeginFade() => _now.CopyTo(_from, 0);

    /// <param name="clip">Without one, all parts rest.</param>
    /// <param name="time">Seconds from the clip's beginning.</param>
    /// <param name="part">How much of the clip is seen, from 0 to 1, before the pose from which it fades in.</param>
    public void Show(AnimationClip? clip, float time, float part = 1)
    {
        Array.Fill(_now, Pose.Rest);
        if (clip != null)
            Collect(clip, time);
        for (var i = 0; i < _now.Length; i++)
        {
            if (part < 1)
                _now[i] = Pose.Mix(_from[i], _now[i], part);
            _joints[i].Joint.Show(_now[i], _joints[i].Values);
        }
    }

    private void Collect(AnimationClip clip, float time)
    {
        var joints = _clips[clip];
        for (var i = 0; i < joints.Length; i++)
        {
            if (joints[i] < 0)
                continue;
            var track = clip.Tracks[i];
            var value = track.Evaluate(time);
            ref var pose = ref _now[joints[i]];
            switch (track.Value)
            {
                case AnimatedValue.Position: pose.Shift = value; break;
                case AnimatedValue.Rotation: pose.Turn = Mathematics.FromEuler(value); break;
                case AnimatedValue.Scale: pose.Scale = value; break;
                case AnimatedValue.Opacity: pose.Opacity = value.X; break;
            }
        }
    }

    private int FindJoint(string name)
    {
        if (_byName.TryGetValue(name, out var known))
            return known;
        var transform = name.Length == 0 ? root : FindBelow(root, name);
        if (transform != null)
            _joints.Add((Joint.Of(transform), JointValues.None));
        return _byName[name] = transform == null ? -1 : _joints.Count - 1;
    }

    private static Transform? FindBelow(Transform transform, string name)
    {
        foreach (var child in transform.Children)
        {
            if ((child.Name == name ? child : FindBelow(child, name)) is { } found)
                return found;
        }
        return null;
    }
}
