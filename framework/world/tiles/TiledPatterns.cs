using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>How a pattern may be mirrored and rotated to fit.</summary>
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
    /// <summary>The tile must be on one of the layers.</summary>
    MatchTile = 1,
    /// <summary>The entity on the tile must pass the filter.</summary>
    MatchOccupier = 2,
    MatchEmptyTile = 4,
    MatchEmptyOccupier = 8,
    InverseTileMatch = 16,
    InverseOccupierMatch = 32,
    /// <summary>A tile fits if it passes one of the tests.</summary>
    SuccessIfAny = 64,
}

/// <summary>What a pattern requires of a tile.</summary>
public struct TiledItemMatch
{
    public TiledItemMatchOptions Options;
    public TileLayerMask TileLayerFilter;
    public EntityFilterCombination OccupierFilter;
}

/// <summary>A pattern of tiles to search for, and the part of it that is then occupied. Each cell refers to one of four rules.</summary>
public struct TiledPattern : IEntityComponent
{
    public const int MaxRule = 4;
    public const int Capacity = 256;

    public TiledPatternOptions Options;

    /// <summary>The priority among overlapping matches, of which only the highest remains.</summary>
    public int Priority;
    public int2 PatternSize;
    public int2 TileOffset;
    public int2 TileSize;
    private Filters _filters;
    private Block _block;

    [UnscopedRef]
    public Span<TiledItemMatch> Rules => _filters;

    /// <summary>The index of each cell's rule, row by row.</summary>
    [UnscopedRef]
    public Span<byte> Cells => _block;

    public readonly bool IsEmpty => TileSize.x < 1 || TileSize.y < 1;

    public readonly bool XRevertable => PatternSize.x >= 2 && HasOptions(TiledPatternOptions.XRevertable);

    public readonly bool YRevertable => PatternSize.y >= 2 && HasOptions(TiledPatternOptions.YRevertable);

    public readonly bool Rotable => (PatternSize.x > 1 || PatternSize.y > 1) && HasOptions(TiledPatternOptions.Rotable);

    public readonly bool HasOptions(TiledPatternOptions options) => (options & Options) != 0;

    /// <summary>The rule of a cell.</summary>
    [UnscopedRef]
    public readonly ref readonly TiledItemMatch GetTiledItemMatch(int index)
    {
        if ((uint)index >= Capacity)
            throw new IndexOutOfRangeException();
        if (_block[index] >= MaxRule)
            throw new InvalidOperationException($"Cell {index} has rule {_block[index]}, but there are {MaxRule}.");
        return ref _filters[_block[index]];
    }

    /// <summary>Sets the size and the rule of each cell, row by row. Cells that are left out get the first rule.</summary>
    public void SetBlock(int2 size, params ReadOnlySpan<int> data)
    {
        if (Math.Max(data.Length, (long)size.x * size.y) > Capacity)
            throw new ArgumentException($"A pattern has at most {Capacity} cells.", nameof(data));
        PatternSize = size;
        for (var i = 0; i < data.Length; i++)
            _block[i] = (byte)data[i];
    }

    /// <summary>A copy that is mirrored along x. The occupied part stays at its offset.</summary>
    public readonly TiledPattern XReverse() => Turn(PatternSize, new(PatternSize.x - 1, 0), new(-1, 0), new(0, 1));

    /// <summary>A copy that is mirrored along y. The occupied part stays at its offset.</summary>
    public readonly TiledPattern YReverse() => Turn(PatternSize, new(0, PatternSize.y - 1), new(1, 0), new(0, -1));

    /// <summary>A copy that is rotated by 90 degrees. The offset and the size of the occupied part change places in themselves.</summary>
    public readonly TiledPattern Rotate()
    {
        var copy = Turn(new(PatternSize.y, PatternSize.x), new(0, PatternSize.y - 1), new(0, -1), new(1, 0));
        copy.TileOffset = new(TileOffset.y, TileOffset.x);
        copy.TileSize = new(TileSize.y, TileSize.x);
        return copy;
    }

    /// <summary>A copy of another size, whose cells are read along other axes from another first cell.</summary>
    private readonly TiledPattern Turn(int2 size, int2 first, int2 xAxis, int2 yAxis)
    {
        var copy = this;
        copy.PatternSize = size;
        for (var y = 0; y < size.y; y++)
        {
            for (var x = 0; x < size.x; x++)
            {
                var cell = first + xAxis * x + yAxis * y;
                copy._block[x + y * size.x] = _block[cell.x + cell.y * PatternSize.x];
            }
        }
        return copy;
    }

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
