using Engine.Entities;
using Engine.Maths;
using Engine.Memory;

namespace Framework.World;

/// <summary>A tile of a running map.</summary>
public struct NativeTile(TileLayer layer, TileDirection direction)
{
    public TileLayer Layer = layer;

    /// <summary>The direction of the tile, in which things on it are rotated.</summary>
    public TileDirection Direction = direction;
    public EntityAbbr Occupied;

    /// <summary>The last frame in which the tile is reserved.</summary>
    public int Locking;

    /// <summary>A bit for each <see cref="TileStatus"/>.</summary>
    public int Status;

    public readonly bool IsFree(int frame) => !IsLocking(frame) && Occupied.IsNull;

    public readonly bool IsLocking(int frame) => Locking >= frame;

    public void SetLocking(int frame) => Locking = frame;

    public void SetOccupied(EntityAbbr entity) => Occupied = entity;

    public void ClearOccupied() => Occupied = default;

    public void SetStatus(TileStatus status, bool value) => Status = value ? Status | (1 << (int)status) : Status & ~(1 << (int)status);

    public readonly bool HasStatus(TileStatus status) => (Status & (1 << (int)status)) != 0;
}

/// <summary>The header of a map. Its tiles follow in the same memory block, row by row.</summary>
public unsafe struct NativeTiledMapHeader
{
    public Entity Entity;

    /// <summary>The height of the ground above the position.</summary>
    public float Surface;
    public int2 Cells;

    /// <summary>The size of one tile.</summary>
    public float2 TiledSize;

    /// <summary>Half the size of the whole map.</summary>
    public float2 HalfSize;
    public Quaternion Rotation;

    /// <summary>The centre of the map.</summary>
    public float3 Position;
    public float Scale;

    /// <summary>The version of the map, which grows with every change.</summary>
    public int Version;

    /// <summary>The version of all maps of the world, which grows with every change.</summary>
    public int* GlobalVersion;
}

/// <summary>
/// A running map of tiles, flat and aligned to the axes of the world. Copies share the same memory. Tiles are counted from the corner with
/// the smallest x and z; the y of a tile is along z.
/// </summary>
public unsafe struct NativeTiledMap(NativeTiledMapHeader* header)
{
    public readonly NativeTiledMapHeader* Header = header;

    /// <summary>Creates a map of empty tiles, which the caller must dispose.</summary>
    public NativeTiledMap(
        Entity entity, int2 cells, float2 tiledSize, float3 position, Quaternion rotation, float scale, int* globalVersion)
        : this((NativeTiledMapHeader*)NativeMemory.AllocateZeroed(
            sizeof(NativeTiledMapHeader) + (long)cells.x * cells.y * sizeof(NativeTile), 8, AllocatorKind.Persistent)) => *Header = new()
            {
                Entity = entity,
                Cells = cells,
                TiledSize = tiledSize,
                HalfSize = tiledSize * cells * 0.5f,
                Rotation = rotation,
                Position = position,
                Scale = scale,
                GlobalVersion = globalVersion,
            };

    public static implicit operator NativeTiledMap(NativeTiledMapHeader* header) => new(header);

    public readonly bool IsNull => Header == null;

    public readonly Entity Entity => Header->Entity;

    public readonly int2 Cells => Header->Cells;

    public readonly int Count => Cells.x * Cells.y;

    public readonly float2 TiledSize => Header->TiledSize;

    public readonly float3 Position => Header->Position;

    public readonly int Version => Header->Version;

    /// <summary>The height of the ground.</summary>
    public readonly float Surface => Position.Y + Header->Surface;

    /// <summary>The outer corner of the first tile.</summary>
    public readonly float3 Origin => Position - new float3(Header->HalfSize.X, 0, Header->HalfSize.Y);

    public readonly Span<NativeTile> Tiles => new(Header + 1, Count);

    public readonly NativeTile* this[int index] => Get(index);

    public readonly NativeTile* this[int2 index] => Get(index);

    public readonly NativeTile* this[int x, int y] => Get(new int2(x, y));

    public readonly NativeTile* Get(int index) =>
        (uint)index < (uint)Count ? (NativeTile*)(Header + 1) + index : throw new IndexOutOfRangeException();

    public readonly NativeTile* Get(int2 index) =>
        Validate(index) ? (NativeTile*)(Header + 1) + index.x + index.y * Cells.x : throw new IndexOutOfRangeException();

    public readonly bool Validate(int2 index) => (uint)index.x < (uint)Cells.x && (uint)index.y < (uint)Cells.y;

    public readonly bool Validate(TiledRect rect) => !rect.IsEmpty && !rect.OutOfBounds(Cells);

    /// <summary>Converts a position in the world to an offset from the origin.</summary>
    public readonly float2 ToLocal(float3 world) => new(world.X - Origin.X, world.Z - Origin.Z);

    /// <summary>The index of the tile at an offset. Up to one tile outside the map, the result may still be a tile inside.</summary>
    public readonly int2 Local2Index(float2 local) =>
        new(Mathematics.ToInt(local.X / TiledSize.X), Mathematics.ToInt(local.Y / TiledSize.Y));

    public readonly float3 IndexCenter(int2 index) => GetPoint(new float2(index.x, index.y));

    public readonly float3 RectCenter(TiledRect rect) => GetPoint((float2)(rect.Min + rect.Max) * 0.5f);

    public readonly TiledBound MapBound() => new() { Center = Position, HalfSize = new(Header->HalfSize.X, 1, Header->HalfSize.Y) };

    /// <summary>The bounds of some tiles, always at height 0.</summary>
    public readonly TiledBound BoundRect(TiledRect rect)
    {
        var half = TiledSize * rect.Size * 0.5f;
        var corner = Origin + new float3(rect.Min.x * TiledSize.X, 0, rect.Min.y * TiledSize.Y);
        return new() { Center = new(corner.X + half.X, 0, corner.Z + half.Y), HalfSize = new(half.X, 1, half.Y) };
    }

    /// <summary>The tiles of a rect in one row of the map.</summary>
    public readonly Span<NativeTile> GetRow(TiledRect rect, int y) =>
        Tiles.Slice(rect.Min.x + y * Cells.x, Math.Max(rect.Max.x - rect.Min.x + 1, 0));

    /// <summary>
    /// Reserves tiles up to a frame. If one is occupied, or reserved as long already, nothing changes and the result is false.
    /// </summary>
    public readonly bool PreOccupy(TiledRect rect, int time)
    {
        CheckBounds(rect);
        for (int y = rect.Min.y; y <= rect.Max.y; y++)
        {
            foreach (var tile in GetRow(rect, y))
            {
                if (!tile.IsFree(time))
                    return false;
            }
        }
        for (int y = rect.Min.y; y <= rect.Max.y; y++)
        {
            foreach (ref var tile in GetRow(rect, y))
                tile.SetLocking(time);
        }
        return true;
    }

    /// <summary>
    /// Gives tiles to an entity, even if they are reserved. Throws at an occupied tile, even one of the same entity; the tiles before it
    /// remain occupied.
    /// </summary>
    public readonly void Occupy(TiledRect rect, EntityAbbr entity)
    {
        CheckBounds(rect);
        CountChange();
        for (int y = rect.Min.y; y <= rect.Max.y; y++)
        {
            foreach (ref var tile in GetRow(rect, y))
            {
                if (tile.Occupied.NotNull)
                    throw IsTaken(tile, entity);
                tile.SetOccupied(entity);
            }
        }
        CountChange();
    }

    /// <summary>Throws if another entity occupies one of these tiles.</summary>
    public readonly void CheckFree(TiledRect rect, EntityAbbr entity)
    {
        CheckBounds(rect);
        for (int y = rect.Min.y; y <= rect.Max.y; y++)
        {
            foreach (var tile in GetRow(rect, y))
            {
                if (tile.Occupied.NotNull && tile.Occupied != entity)
                    throw IsTaken(tile, entity);
            }
        }
    }

    /// <summary>Frees the tiles of an entity. Throws at a tile that isn't its own; the tiles before it remain free.</summary>
    public readonly void Restore(TiledRect rect, EntityAbbr entity)
    {
        CheckBounds(rect);
        CountChange();
        for (int y = rect.Min.y; y <= rect.Max.y; y++)
        {
            foreach (ref var tile in GetRow(rect, y))
            {
                if (tile.Occupied.IsNull)
                    throw new InvalidOperationException("Tile Is Null");
                if (tile.Occupied != entity)
                    throw new InvalidOperationException("ERROR!! Can't Restore Tiles By entity");
                tile.ClearOccupied();
            }
        }
        CountChange();
    }

    public void Dispose()
    {
        NativeMemory.Free(Header, AllocatorKind.Persistent);
        this = default;
    }

    private static InvalidOperationException IsTaken(NativeTile tile, EntityAbbr entity) =>
        new($"Tile can not be occupied by {entity} because {tile.Occupied} has occupied it");

    /// <summary>The centre of a tile, or a point between centres for a fractional index.</summary>
    private readonly float3 GetPoint(float2 index) =>
        Origin + new float3(TiledSize.X * (index.X + 0.5f), 0, TiledSize.Y * (index.Y + 0.5f));

    private readonly void CountChange()
    {
        Header->Version++;
        ++*Header->GlobalVersion;
    }

    private readonly void CheckBounds(TiledRect rect)
    {
        if (rect.OutOfBounds(Cells))
            throw new IndexOutOfRangeException();
    }
}
