using Engine.Objects;

namespace Framework.Base;

/// <summary>Helpers over scene objects and vectors. They share their buffers: main thread only.</summary>
public static class EngineUtility
{
    private static readonly Stack<Transform> stack = new(32);
    private static readonly float3[] _parent = new float3[4];
    private static readonly float3[] _sub = new float3[4];

    public static void SetLayer(GameObject? thing, int layer, bool recursive)
    {
        if (!Lifetime.IsMissing(thing))
            SetLayer(thing.Transform, layer, recursive);
    }

    /// <summary>Sets the layer of the object, and of everything below it if recursive.</summary>
    public static void SetLayer(Transform? transform, int layer, bool recursive)
    {
        if (Lifetime.IsMissing(transform))
            return;
        stack.Clear();
        stack.Push(transform);
        while (stack.TryPop(out var next))
        {
            next.GameObject.Layer = layer;
            for (var i = 0; recursive && i < next.ChildCount; i++)
                stack.Push(next.GetChild(i));
        }
    }

    /// <summary>The area that sub covers, in the units of parent's own area. The scale across serves both ways.</summary>
    public static Rect CalculateRelativeRect(RectTransform? parent, RectTransform? sub)
    {
        if (Lifetime.IsMissing(parent) || Lifetime.IsMissing(sub))
        {
            Log.Error("Null Error");
            return default;
        }
        parent.GetWorldCorners(_parent);
        sub.GetWorldCorners(_sub);
        var area = parent.Rect;
        var scale = area.Width / (_parent[2].X - _parent[0].X);
        var position = (_sub[0] - (_parent[0] + _parent[2]) / 2).xy() * scale + area.Center;
        var size = (_sub[2] - _sub[0]).xy() * scale;
        return new(position.X, position.Y, size.X, size.Y);
    }

    public static float2 xy(this float3 v) => new(v.X, v.Y);
    public static float2 xz(this float3 v) => new(v.X, v.Z);
    public static float2 yz(this float3 v) => new(v.Y, v.Z);
    public static float2 xy(this float4 v) => new(v.X, v.Y);
    public static float2 xz(this float4 v) => new(v.X, v.Z);
    public static float2 yz(this float4 v) => new(v.Y, v.Z);
    public static float3 xyz(this float4 v) => new(v.X, v.Y, v.Z);
}
