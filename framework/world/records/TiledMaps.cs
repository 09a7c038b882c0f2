using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>A tile of a running map.</summary>
public struct NativeTile
{
    public TileLayer Layer;

    /// <summary>What stands on the tile turns with it.</summary>
    public TileDirection Direction;
    public EntityAbbr Occupied;

    /// <summary>The last frame for which the tile is reserved.</summary>
    public int Locking;

    /// <summary>A bit for each <see cref="TileStatus"/>.</summary>
    public int Status;
}

/// <summary>What a map knows of itself. Its tiles follow in the same block, row by row.</summary>
public unsafe struct NativeTiledMapHeader
{
    public Entity Entity;

    /// <summary>How high the ground is above the position.</summary>
    public float Surface;
    public int2 Cells;

    /// <summary>The size of one tile.</summary>
    public float2 TiledSize;

    /// <summary>Half the size of the whole map.</summary>
    public float2 HalfSize;
    public Quaternion Rotation;

    /// <summary>The middle of the map.</summary>
    public float3 Position;
    public float Scale;

    /// <summary>Grows with every change of the map.</summary>
    public int Version;

    /// <summary>Grows with every change of any map of the world.</summary>
    public int* GlobalVersion;
}

/// <summary>A running map of tiles. Copies are the same map.</summary>
public unsafe struct NativeTiledMap(NativeTiledMapHeader* header)
{
    public readonly NativeTiledMapHeader* Header = header;

    public readonly bool IsNull => Header == null;

    public readonly NativeTile* Tiles => (NativeTile*)(Header + 1);
}

/// <summary>How a pattern may be turned to fit.</summary>
[Flags]
public enum TiledPatternOptions
{
    XRevertable = 1,
    YRevertable = 2,
    Rotable = 4,
    IgnoreDirection = 8,
}

[Flags]
public enum TiledItemMatchOptions
{
    /// <summary>The tile is of one of the layers.</summary>
    MatchTile = 1,
    /// <summary>Who stands on it passes the filter.</summary>
    MatchOccupier = 2,
    MatchEmptyTile = 4,
    MatchEmptyOccupier = 8,
    InverseTileMatch = 16,
    InverseOccupierMatch = 32,
    /// <summary>One of the tests will do.</summary>
    SuccessIfAny = 64,
}

/// <summary>What a pattern demands of a tile.</summary>
public struct TiledItemMatch
{
    public TiledItemMatchOptions Options;
    public TileLayerMask TileLayerFilter;
    public EntityFilterCombination OccupierFilter;
}

/// <summary>
/// An arrangement of tiles that is looked for, and the part of it that something then stands on. Each cell names one of four rules.
/// </summary>
public struct TiledPattern : IEntityComponent
{
    public const int MaxRule = 4;
    public const int Capacity = 256;

    public TiledPatternOptions Options;

    /// <summary>Of matches that overlap the one with the highest stays.</summary>
    public int Priority;
    public int2 PatternSize;
    public int2 TileOffset;
    public int2 TileSize;
    private Filters _filters;
    private Block _block;

    /// <summary>The rules.</summary>
    [UnscopedRef]
    public Span<TiledItemMatch> Rules => _filters;

    /// <summary>The number of each cell's rule, row by row.</summary>
    [UnscopedRef]
    public Span<byte> Cells => _block;

    [InlineArray(MaxRule)]
    private struct Filters
    {
        private TiledItemMatch _filter0;
    }

    [InlineArray(Capacity)]
    private struct Block
    {
        private byte _00;
    }
}
