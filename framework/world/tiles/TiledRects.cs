using Engine.Maths;

namespace Framework.World;

/// <summary>The kind of a tile's ground.</summary>
public enum TileLayer { Empty, Road, Field, Mountain, River, Obstacle, Territory, Path }

[Flags]
public enum TileLayerMask { Empty = 1, Road = 2, Field = 4, Mountain = 8, River = 16, Obstacle = 32, Territory = 64, Path = 128 }

/// <summary>The directions of things on tiles, each rotated counterclockwise by 90 degrees from the one before.</summary>
public enum TileDirection { Up, Left, Bottom, Right }

/// <summary>How a tile is highlighted.</summary>
public enum TileStatus { Candidate, Selected }

[Flags]
public enum TileStatusMask { Candidate = 1, Selected = 2 }

/// <summary>A rectangle of tiles on one map, including both corners, and the direction of what stands on them.</summary>
public struct TiledRect
{
    private EntityAbbr _Map;
    private TileDirection _Direction;
    private short2 _Min;
    private short2 _Max;

    public TiledRect(EntityAbbr map, TileDirection direction, int2 index, int2 size)
        : this(index, index + size - new int2(1, 1), map, direction) { }

    public TiledRect(int2 min, int2 max, EntityAbbr map, TileDirection direction)
    {
        _Map = map;
        _Direction = direction;
        _Min = (short2)min;
        _Max = (short2)max;
    }

    public static TiledRect Empty => new(new(-1, -1), new(-1, -1), default, TileDirection.Up);

    public EntityAbbr Map { readonly get => _Map; set => _Map = value; }

    public TileDirection Direction { readonly get => _Direction; set => _Direction = value; }

    public short2 Min { readonly get => _Min; set => _Min = value; }

    public short2 Max { readonly get => _Max; set => _Max = value; }

    public readonly int2 Size => _Max - _Min + 1;

    /// <summary>The size along the rect's own axes.</summary>
    public readonly int2 LocalSize => ((int)_Direction & ~2) != 0 ? MathUtility.Swap(Size) : Size;

    /// <summary>The corner at which the rect's own axes begin.</summary>
    public readonly int2 LocalOrigin => _Direction switch
    {
        TileDirection.Left => new(_Max.x, _Min.y),
        TileDirection.Bottom => _Max,
        TileDirection.Right => new(_Min.x, _Max.y),
        _ => _Min,
    };

    public readonly bool IsEmpty => _Min.x < 0 || _Min.y < 0 || _Max.x < _Min.x || _Max.y < _Min.y;

    public readonly bool OutOfBounds(int2 bounds) => _Min.x < 0 || _Min.y < 0 || _Max.x >= bounds.x || _Max.y >= bounds.y;

    public override readonly string ToString() => $"Map {_Map} 's Rect({_Min.x},{_Min.y},{_Max.x},{_Max.y})";
}

/// <summary>The bounding box of some tiles in the world.</summary>
public struct TiledBound
{
    public float3 Center;
    public float3 HalfSize;

    public readonly float3 Min => Center - HalfSize;

    public readonly float3 Max => Center + HalfSize;

    public readonly float3 GetPosition => Center;

    /// <summary>Whether a point is inside. Points on a side are outside.</summary>
    public readonly bool Contain(float3 point)
    {
        var distance = float3.Abs(point - Center);
        return distance.X < HalfSize.X && distance.Y < HalfSize.Y && distance.Z < HalfSize.Z;
    }
}

/// <summary>Finds the tiles of rotated rects and patterns.</summary>
public static class TileIterator
{
    /// <summary>The directions of the local axes x and y.</summary>
    public static (int2 c0, int2 c1) GetMatrix(TileDirection direction) => direction switch
    {
        TileDirection.Left => (new(0, 1), new(-1, 0)),
        TileDirection.Bottom => (new(-1, 0), new(0, -1)),
        TileDirection.Right => (new(0, -1), new(1, 0)),
        _ => (new(1, 0), new(0, 1)),
    };

    /// <summary>
    /// The tiles of a pattern whose first cell lies on the given tile, and those of a part of the pattern. All sizes are one less than the
    /// number of tiles.
    /// </summary>
    public static void GetRect(EntityAbbr map, TileDirection direction, int2 index, int2 sizeMinus, int2 offset, int2 innerMinus,
        out TiledRect outer, out TiledRect inner)
    {
        outer = GetSubRect(map, direction, index, default, sizeMinus);
        inner = GetSubRect(map, direction, index, offset, innerMinus);
    }

    /// <summary>A part of a rect, measured along the rect's own axes.</summary>
    public static TiledRect GetSubRect(TiledRect rect, int2 offset, int2 innerMinus) =>
        GetSubRect(rect.Map, rect.Direction, rect.LocalOrigin, offset, innerMinus);

    /// <summary>The cell of the unrotated pattern at an index, which is counted from the lowest corner of the rotated pattern.</summary>
    public static int2 GetPatternIndex(TileDirection direction, int2 index, int2 sizeMinus) => direction switch
    {
        TileDirection.Left => new(index.y, sizeMinus.x - index.x),
        TileDirection.Bottom => sizeMinus - index,
        TileDirection.Right => new(sizeMinus.y - index.y, index.x),
        _ => index,
    };

    private static TiledRect GetSubRect(EntityAbbr map, TileDirection direction, int2 origin, int2 offset, int2 innerMinus)
    {
        var (c0, c1) = GetMatrix(direction);
        return _GetRect(origin + Turn(offset), origin + Turn(offset + innerMinus), map, direction);

        int2 Turn(int2 v) => c0 * v.x + c1 * v.y;
    }

    private static TiledRect _GetRect(int2 a, int2 b, EntityAbbr map, TileDirection direction) => new(
        new(Math.Min(a.x, b.x), Math.Min(a.y, b.y)), new(Math.Max(a.x, b.x), Math.Max(a.y, b.y)), map, direction);
}

public static class TiledHelper
{
    public static bool Has(this TileLayerMask mask, TileLayer value) => ((int)mask & (1 << (int)value)) != 0;

    /// <summary>Whether the mask contains nothing but the value.</summary>
    public static bool Has(this TileStatusMask mask, TileStatus value) => mask.Has(1 << (int)value);

    public static bool Has(this TileStatusMask mask, TileStatusMask value) => mask.Has((int)value);

    public static bool Has(this TileStatusMask mask, int value) => ((int)mask & ~value) == 0;
}
