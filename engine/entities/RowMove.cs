using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;
using Engine.Memory;

namespace Engine.Entities;

/// <summary>How a row gets from one archetype to another: values that both have, those left behind, and new ones, zeroed.</summary>
internal readonly unsafe struct RowMove
{
    private readonly Column* _common;
    private readonly Column* _left;
    private readonly Column* _new;
    private readonly Column* _end;

    public RowMove(Archetype* from, Archetype* to)
    {
        _end = _common = NativeMemory.AllocateZeroed<Column>(from->FirstEmpty + to->FirstEmpty, AllocatorKind.Persistent);
        for (var i = 0; i < from->FirstEmpty; i++)
        {
            if (to->Has(from->Types[i]))
                *_end++ = new(from->Offsets[i], to->Offsets[to->PlaceOf(from->Types[i])], from->SizeOfs[i]);
        }
        _left = _end;
        for (var i = 0; i < from->FirstEmpty; i++)
        {
            if (!to->Has(from->Types[i]))
                *_end++ = new(from->Offsets[i], 0, from->SizeOfs[i]);
        }
        _new = _end;
        for (var i = 0; i < to->FirstEmpty; i++)
        {
            if (!from->Has(to->Types[i]))
                *_end++ = new(0, to->Offsets[i], to->SizeOfs[i]);
        }
    }

    public void Free() => NativeMemory.Free(_common, AllocatorKind.Persistent);

    /// <summary>Appends a row to another chunk, and moves the last row of its archetype, which may be the same, into its place.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    public void Move(Chunk* chunk, nint row, Chunk* last, Chunk* to)
    {
        nint lastRow = last->Count - 1;
        nint toRow = to->Count++;
        var column = _common;
        for (var end = _left; column < end; column++)
            RowBytes.Shift(column->From(last, lastRow), column->From(chunk, row), column->To(to, toRow), column->Size);
        for (var end = _new; column < end; column++)
            RowBytes.Copy(column->From(last, lastRow), column->From(chunk, row), column->Size);
        for (var end = _end; column < end; column++)
            RowBytes.Clear(column->To(to, toRow), column->Size);
    }

    /// <summary>Copies rows and leaves the old ones as they are.</summary>
    public void Copy(Chunk* from, int fromRow, Chunk* to, int toRow, int rows)
    {
        for (var column = _common; column < _left; column++)
            NativeMemory.Copy(column->From(from, fromRow), column->To(to, toRow), rows * column->Size);
        for (var column = _new; column < _end; column++)
            NativeMemory.Clear(column->To(to, toRow), rows * column->Size);
    }

    /// <summary>Moves the last row of the archetype into the place of one that has gone.</summary>
    public void Fill(Chunk* chunk, nint row, Chunk* last)
    {
        nint lastRow = last->Count - 1;
        for (var column = _common; column < _left; column++)
            RowBytes.Copy(column->From(last, lastRow), column->From(chunk, row), column->Size);
    }

    public void Clear(Chunk* chunk, nint row)
    {
        for (var column = _common; column < _left; column++)
            RowBytes.Clear(column->From(chunk, row), column->Size);
    }

    /// <summary>Where a type begins in the chunks of both archetypes.</summary>
    private readonly struct Column(nint from, nint to, nint size)
    {
        public readonly nint Size = size;
        private readonly nint _from = Chunk.DataOffset + from;
        private readonly nint _to = Chunk.DataOffset + to;

        public byte* From(Chunk* chunk, nint row) => (byte*)chunk + _from + row * Size;

        public byte* To(Chunk* chunk, nint row) => (byte*)chunk + _to + row * Size;
    }
}

/// <summary>
/// Works on the bytes of one value. Most are a few words, for which a call costs more than the work. The pieces don't overlap: a
/// processor waits when it reads together what it has just written apart.
/// </summary>
internal static unsafe class RowBytes
{
    /// <summary>Copies b to c and then a, which may be b itself, to b.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void Shift(byte* a, byte* b, byte* c, nint size)
    {
        nint i = 0;
        for (; i <= size - 16; i += 16)
        {
            Vector128.Store(Vector128.Load(b + i), c + i);
            Vector128.Store(Vector128.Load(a + i), b + i);
        }
        if ((size & 8) != 0)
        {
            *(long*)(c + i) = *(long*)(b + i);
            *(long*)(b + i) = *(long*)(a + i);
            i += 8;
        }
        if ((size & 4) != 0)
        {
            *(int*)(c + i) = *(int*)(b + i);
            *(int*)(b + i) = *(int*)(a + i);
            i += 4;
        }
        for (; i < size; i++)
        {
            c[i] = b[i];
            b[i] = a[i];
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void Copy(byte* from, byte* to, nint size)
    {
        nint i = 0;
        for (; i <= size - 16; i += 16)
            Vector128.Store(Vector128.Load(from + i), to + i);
        if ((size & 8) != 0)
        {
            *(long*)(to + i) = *(long*)(from + i);
            i += 8;
        }
        if ((size & 4) != 0)
        {
            *(int*)(to + i) = *(int*)(from + i);
            i += 4;
        }
        for (; i < size; i++)
            to[i] = from[i];
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void Clear(byte* to, nint size)
    {
        nint i = 0;
        for (; i <= size - 16; i += 16)
            Vector128<byte>.Zero.Store(to + i);
        if ((size & 8) != 0)
        {
            *(long*)(to + i) = 0;
            i += 8;
        }
        if ((size & 4) != 0)
        {
            *(int*)(to + i) = 0;
            i += 4;
        }
        for (; i < size; i++)
            to[i] = 0;
    }
}
