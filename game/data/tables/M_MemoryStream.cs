/*
 * Gives the table loaders typed access to a byte stream. Numbers pass through the generic Read and
 * WriteValue, which copy their raw bytes; a text is stored as a ushort with its length in bytes,
 * followed by its UTF-8 bytes. Values carry no type marks, so they must be read in the order and
 * with the types in which they were written.
 */
using System.Runtime.InteropServices;
using System.Text;

namespace Game.Data;

/// <summary>Reads and writes the values of packed tables in little-endian order. Reading past the end gives zeros.</summary>
public class M_MemoryStream : MemoryStream
{
    public M_MemoryStream() { }

    public M_MemoryStream(byte[] buffer) : base(buffer) { }

    public short ReadShort() => Read<short>();
    public ushort ReadUShort() => Read<ushort>();
    public int ReadInt() => Read<int>();
    public uint ReadUInt() => Read<uint>();
    public long ReadLong() => Read<long>();
    public ulong ReadULong() => Read<ulong>();
    public float ReadFloat() => Read<float>();
    public double ReadDouble() => Read<double>();

    /// <summary>Reads a bool, for which only 1 is true.</summary>
    public bool ReadBool() => ReadByte() == 1;

    public string ReadUTF8String()
    {
        // At the end of the stream the length is 0 and the text empty. If a text is cut short, its
        // missing bytes stay zero and become null characters.
        var bytes = new byte[ReadUShort()];
        ReadAtLeast(bytes, bytes.Length, throwOnEndOfStream: false);
        return Encoding.UTF8.GetString(bytes);
    }

    public void WriteShort(short value) => WriteValue(value);
    public void WriteUShort(ushort value) => WriteValue(value);
    public void WriteInt(int value) => WriteValue(value);
    public void WriteUInt(uint value) => WriteValue(value);
    public void WriteLong(long value) => WriteValue(value);
    public void WriteULong(ulong value) => WriteValue(value);
    public void WriteFloat(float value) => WriteValue(value);
    public void WriteDouble(double value) => WriteValue(value);
    public void WriteBool(bool value) => WriteByte(value ? (byte)1 : (byte)0);

    public void WriteUTF8String(string? text)
    {
        var bytes = Encoding.UTF8.GetBytes(text ?? "");
        // The limit counts bytes and not characters: 21845 Chinese characters of three bytes each
        // just fit. The check comes before the first write, so a text that is too long leaves the
        // stream unchanged.
        if (bytes.Length > ushort.MaxValue)
            throw new InvalidCastException("字符串超出范围");
        WriteUShort((ushort)bytes.Length);
        Write(bytes);
    }

    private T Read<T>() where T : unmanaged
    {
        var value = default(T);
        // Fills the value's own memory. If fewer bytes are left than it needs, the others stay
        // zero: an int from the last two bytes 5 and 1 is 261.
        ReadAtLeast(MemoryMarshal.AsBytes(new Span<T>(ref value)), 1, throwOnEndOfStream: false);
        return value;
    }

    private void WriteValue<T>(T value) where T : unmanaged => Write(MemoryMarshal.AsBytes(new ReadOnlySpan<T>(in value)));
}
