namespace Engine.Maths;

public static class BitUtility
{
    public static ushort Pack(byte h, byte l) => (ushort)((h << 8) | l);

    public static void Split(ushort value, out byte h, out byte l)
    {
        h = (byte)(value >> 8);
        l = (byte)value;
    }

    /// <summary>Exchanges two bits.</summary>
    public static uint BitSwap(uint value, int indexH, int indexL)
    {
        var differ = ((value >> indexH) ^ (value >> indexL)) & 1;
        return value ^ (differ << indexH) ^ (differ << indexL);
    }
}
