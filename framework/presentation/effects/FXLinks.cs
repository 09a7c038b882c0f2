using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>Stretches a beam between two points, and repeats its texture along it.</summary>
public class FXLinkedTile : Behaviour, IFXLinked
{
    /// <summary>The size of a tile, whose length is y.</summary>
    public float2 _size = float2.One;
    public MeshRenderer[] _tiles = [];

    /// <summary>Whether the beam consists only of whole tiles.</summary>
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
        if (CombatUtility.TryLook(way / length, out var rotation))
            Transform.Rotation = rotation;
        Transform.LocalScale = new(1, 1, count);
        var repeated = _round ? MathF.Round(count) : count;
        foreach (var tile in _tiles)
        {
            var material = tile.Materials[0];
            material.MainTextureTransform = material.MainTextureTransform with { X = 1, Y = repeated };
        }
    }
}

/// <summary>Places two parts of an effect at two points.</summary>
public class FXLinkedTransform : Behaviour, IFXLinked
{
    /// <summary>The part at the start. By default it is the effect's own object.</summary>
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

/// <summary>Notes for authors about an effect that warns of something.</summary>
public class FXAlarm : Behaviour
{
    public float2 unit = float2.One;
    public float height = 3;
    public MeshRenderer? inner, outer;
    public float4 innerColor, outerColor;
}
