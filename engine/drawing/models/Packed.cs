using System.IO.Compression;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine.Drawing.Models;

/// <summary>
/// Lists in packed files. Numbers and indices are written as steps from the one before, and first the lowest bytes of all: compressed, that
/// is a quarter of what the numbers themselves would be.
/// </summary>
public static class Packed
{
    /// <summary>Finer differences than these can't be seen. Places are so exact that surfaces that nearly touch keep their order.</summary>
    public const float PlaceStep = 1f / (1 << 16), NormalStep = 1f / 255, ColourStep = 1f / (1 << 14);

    /// <summary>No compressed byte becomes more than this many.</summary>
    private const long MostGain = 1032;

    public static byte[] Compress(Action<BinaryWriter> write)
    {
        using var plain = new MemoryStream();
        using var writer = new BinaryWriter(plain);
        write(writer);
        using var packed = new MemoryStream();
        packed.Write(BitConverter.GetBytes((int)plain.Length));
        using (var deflate = new DeflateStream(packed, CompressionLevel.Optimal))
            deflate.Write(plain.GetBuffer(), 0, (int)plain.Length);
        return packed.ToArray();
    }

    public static BinaryReader Decompress(byte[] packed)
    {
        var length = packed.Length < sizeof(int) ? -1 : BitConverter.ToInt32(packed);
        if (length < 0 || length > packed.Length * MostGain)
            throw new InvalidDataException($"The file is damaged: {packed.Length} bytes can't hold {length}.");
        var plain = new byte[length];
        using var compressed = new MemoryStream(packed, sizeof(int), packed.Length - sizeof(int));
        using var deflate = new DeflateStream(compressed, CompressionMode.Decompress);
        deflate.ReadExactly(plain);
        return new(new MemoryStream(plain));
    }

    public static void Write<T>(BinaryWriter writer, ReadOnlySpan<T> values) where T : unmanaged
    {
        writer.Write(values.Length);
        writer.Write(MemoryMarshal.AsBytes(values));
    }

    public static List<T> Read<T>(BinaryReader reader) where T : unmanaged
    {
        var values = new List<T>();
        CollectionsMarshal.SetCount(values, ReadCount(reader, Unsafe.SizeOf<T>()));
        reader.BaseStream.ReadExactly(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(values)));
        return values;
    }

    /// <param name="writer">Gets the list.</param>
    /// <param name="values">Numbers, or vectors of them.</param>
    /// <param name="step">What is finer is lost.</param>
    /// <param name="row">Each value resembles the one that stands this many before it.</param>
    public static void Write<T>(BinaryWriter writer, ReadOnlySpan<T> values, float step, int row = 1) where T : unmanaged
    {
        var numbers = MemoryMarshal.Cast<T, float>(values);
        var width = row * Unsafe.SizeOf<T>() / sizeof(float);
        var steps = new int[numbers.Length];
        var at = 0;
        for (var column = 0; column < width; column++)
        {
            var last = 0;
            for (var i = column; i < numbers.Length; i += width)
            {
                var next = checked((int)MathF.Round(numbers[i] / step));
                steps[at++] = next - last;
                last = next;
            }
        }
        writer.Write(values.Length);
        WriteSteps(writer, steps);
    }

    /// <summary>Reads numbers that were written with the same step and row.</summary>
    public static List<T> Read<T>(BinaryReader reader, float step, int row = 1) where T : unmanaged
    {
        var values = new List<T>();
        var size = Unsafe.SizeOf<T>() / sizeof(float);
        CollectionsMarshal.SetCount(values, ReadCount(reader, size * sizeof(int)));
        var numbers = MemoryMarshal.Cast<T, float>(CollectionsMarshal.AsSpan(values));
        var steps = reader.ReadBytes(numbers.Length * sizeof(int));
        var at = 0;
        for (var column = 0; column < row * size; column++)
        {
            var last = 0;
            for (var i = column; i < numbers.Length; i += row * size)
                numbers[i] = (last += StepAt(steps, at++)) * step;
        }
        return values;
    }

    /// <summary>Most indices are those of the next new corner, or of one shortly before it.</summary>
    public static void WriteIndices(BinaryWriter writer, ReadOnlySpan<int> indices)
    {
        var steps = new int[indices.Length];
        var next = 0;
        for (var i = 0; i < steps.Length; i++)
        {
            steps[i] = next - indices[i];
            next = Math.Max(next, indices[i] + 1);
        }
        writer.Write(steps.Length);
        WriteSteps(writer, steps);
    }

    public static List<int> ReadIndices(BinaryReader reader)
    {
        var indices = new List<int>();
        CollectionsMarshal.SetCount(indices, ReadCount(reader, sizeof(int)));
        var steps = reader.ReadBytes(indices.Count * sizeof(int));
        var next = 0;
        for (var i = 0; i < indices.Count; i++)
        {
            indices[i] = next - StepAt(steps, i);
            next = Math.Max(next, indices[i] + 1);
        }
        return indices;
    }

    /// <summary>No file is believed to hold more than its own size.</summary>
    public static int ReadCount(BinaryReader reader, int size)
    {
        var count = reader.ReadInt32();
        var left = reader.BaseStream.Length - reader.BaseStream.Position;
        return count >= 0 && count <= left / size
            ? count
            : throw new InvalidDataException($"The file is damaged: {left} bytes can't hold {count} values.");
    }

    /// <summary>The sign goes into the lowest bit, so that the higher bytes of small steps are 0.</summary>
    private static void WriteSteps(BinaryWriter writer, int[] steps)
    {
        var bytes = new byte[steps.Length * sizeof(int)];
        for (var i = 0; i < steps.Length; i++)
        {
            var folded = steps[i] << 1 ^ steps[i] >> 31;
            for (var part = 0; part < sizeof(int); part++)
                bytes[part * steps.Length + i] = (byte)(folded >> part * 8);
        }
        writer.Write(bytes);
    }

    private static int StepAt(byte[] steps, int index)
    {
        var count = steps.Length / sizeof(int);
        var folded = steps[index] | steps[count + index] << 8 | steps[2 * count + index] << 16 | steps[3 * count + index] << 24;
        return (int)((uint)folded >> 1) ^ -(folded & 1);
    }
}
