using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>Lays a beam between two points, and repeats its picture along it.</summary>
public class FXLinkedTile : Behaviour, IFXLinked
{
    /// <summary>Its y is the length of one tile.</summary>
    public float2 _size = float2.One;
    public MeshRenderer[] _tiles = [];

    /// <summary>Whether there are only whole tiles.</summary>
    public bool _round;

    private IDummy? _linkA, _linkB;

    public void Link(IDummy? start, IDummy? end) => (_linkA, _linkB) = (start, end);

    protected override void OnLateFrame()
    {
        if (_linkA == null || _linkB == null)
            return;
        var way = _linkB.Position - _linkA.Position;
        var length = Mathematics.Length(way);
        var count = _size.Y > 0 ? length / _size.Y : 1;
        Transform.Position = _linkA.Position;
        if (length > 0)
            Transform.Rotation = Mathematics.LookRotation(way / length, float3.UnitY);
        Transform.LocalScale = new(1, 1, count);
        var repeated = _round ? MathF.Round(count) : count;
        foreach (var tile in _tiles)
        {
            var material = tile.Materials[0];
            material.MainTextureTransform = material.MainTextureTransform with { X = 1, Y = repeated };
        }
    }
}

/// <summary>Puts two parts of an effect on two points.</summary>
public class FXLinkedTransform : Behaviour, IFXLinked
{
    /// <summary>Its own object where there is none.</summary>
    public Transform? _linkedStart;
    public Transform? _linkedEnd;

    private IDummy? _linkA, _linkB;

    public void Link(IDummy? start, IDummy? end) => (_linkA, _linkB) = (start, end);

    protected override void OnLateFrame()
    {
        var start = _linkedStart ?? Transform;
        if (_linkA == null || _linkB == null || Lifetime.IsMissing(start) || Lifetime.IsMissing(_linkedEnd))
            return;
        (start.Position, start.Rotation) = (_linkA.Position, _linkA.Rotation);
        (_linkedEnd.Position, _linkedEnd.Rotation) = (_linkB.Position, _linkB.Rotation);
    }
}

/// <summary>What authors note about an effect that warns of something.</summary>
public class FXAlarm : Behaviour
{
    public float2 unit = float2.One;
    public float height = 3;
    public MeshRenderer? inner, outer;
    public float4 innerColor, outerColor;
}
