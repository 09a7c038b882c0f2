using Engine.Maths;

namespace Engine.Drawing.Models;

/// <summary>The pose of one instance of a baked model: a moment of a clip, blended with another pose and aiming where needed.</summary>
public sealed class ModelPose(BakedModel model)
{
    private readonly float4[] _now = model.GetPose(0).ToArray();
    private float4[] _from = [];
    private float4[] _to = [];

    /// <summary>The baked frame that looks like this; -1 where none does.</summary>
    private int _frame;

    /// <summary>What carries a part from where it rests to where it is, in the space of the model.</summary>
    public float4x4 this[int part] => GetMatrix(_now, part);

    /// <summary>What is shown now becomes the pose that the next ones are mixed with.</summary>
    public void BeginFade()
    {
        if (_from.Length == 0)
        {
            _from = new float4[_now.Length];
            _to = new float4[_now.Length];
        }
        _now.CopyTo(_from, 0);
    }

    /// <param name="from">The frame before the moment that is shown.</param>
    /// <param name="to">The one after it.</param>
    /// <param name="part">How far the moment lies between the two.</param>
    /// <param name="fade">How much of it is seen, from 0 to 1, before the pose from which it fades in.</param>
    public void Show(int from, int to, float part, float fade = 1)
    {
        _frame = part == 0 || from == to ? from : -1;
        var isFading = fade < 1 && _from.Length > 0;
        var pose = isFading ? _to : _now;
        var before = model.GetPose(from);
        var after = model.GetPose(to);
        for (var i = 0; i < pose.Length; i++)
            pose[i] = before[i] + (after[i] - before[i]) * part;
        if (!isFading)
            return;
        _frame = -1;
        for (var i = 0; i < model.Parts.Count; i++)
            Mix(i, fade);
    }

    /// <summary>Turns a part about its pivot, with all that hangs on it.</summary>
    public void Turn(int joint, Quaternion turn)
    {
        _frame = -1;
        var pivot = this[joint].Point(model.Parts[joint].Pivot);
        var place = Carry(pivot, pivot, turn, float3.One);
        for (var i = joint; i < model.Parts.Count; i++)
        {
            if (IsBelow(i, joint))
                SetMatrix(i, place * this[i]);
        }
    }

    /// <summary>The number under which the draws of this frame find the pose.</summary>
    public int Place() => _frame >= 0 ? _frame : model.Add(_now);

    /// <summary>Blends turns, sizes and shifts of each part on its parent: blended matrices would shrink and come apart.</summary>
    private void Mix(int index, float fade)
    {
        var part = model.Parts[index];
        var (from, to) = (GetMatrix(_from, index), GetMatrix(_to, index));
        var (fromShift, toShift, place) = (from.Point(part.Pivot), to.Point(part.Pivot), part.Pivot);
        if (part.Parent >= 0)
        {
            fromShift -= GetMatrix(_from, part.Parent).Point(part.Pivot);
            toShift -= GetMatrix(_to, part.Parent).Point(part.Pivot);
            place = this[part.Parent].Point(part.Pivot);
        }
        else
        {
            fromShift -= part.Pivot;
            toShift -= part.Pivot;
        }
        var (fromSize, toSize) = (SizeOf(from), SizeOf(to));
        var turn = Mathematics.Slerp(TurnOf(from, fromSize), TurnOf(to, toSize), fade);
        SetMatrix(index,
            Carry(part.Pivot, place + Mathematics.Lerp(fromShift, toShift, fade), turn, Mathematics.Lerp(fromSize, toSize, fade)));
    }

    /// <summary>Makes a matrix that turns and scales about a pivot and moves that to a place.</summary>
    private static float4x4 Carry(float3 pivot, float3 place, Quaternion turn, float3 size)
    {
        var carried = float4x4.Transformation(default, turn, size);
        carried.c3 = new(place - carried.Direction(pivot), 1);
        return carried;
    }

    /// <summary>The scale of a matrix, never quite 0, since no rotation could be read from a flat one.</summary>
    private static float3 SizeOf(in float4x4 m) => float3.Max(new(1e-4f), new(m.c0.Length(), m.c1.Length(), m.c2.Length()));

    private static Quaternion TurnOf(in float4x4 m, float3 size) => Mathematics.FromAxes(
        m.Direction(float3.UnitX) / size.X, m.Direction(float3.UnitY) / size.Y, m.Direction(float3.UnitZ) / size.Z);

    private bool IsBelow(int part, int joint)
    {
        while (part > joint)
            part = model.Parts[part].Parent;
        return part == joint;
    }

    internal static float4x4 GetMatrix(ReadOnlySpan<float4> pose, int part)
    {
        var first = part * BakedModel.RowsPerPart;
        return new float4x4(pose[first], pose[first + 1], pose[first + 2], new(0, 0, 0, 1)).Transposed();
    }

    private void SetMatrix(int part, in float4x4 matrix)
    {
        var rows = matrix.Transposed();
        var first = part * BakedModel.RowsPerPart;
        (_now[first], _now[first + 1], _now[first + 2]) = (rows.c0, rows.c1, rows.c2);
    }
}
