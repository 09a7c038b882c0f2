using System.Globalization;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>
/// Colours are red, green, blue and opacity in linear light. Authored values are as a screen shows them, and pass through here.
/// </summary>
public static class Colour
{
    public static readonly float4 White = new(1, 1, 1, 1);
    public static readonly float4 Black = new(0, 0, 0, 1);
    public static readonly float4 Clear = default;

    /// <summary>Reads "#RRGGBB" or "#RRGGBBAA"; the number sign may be missing.</summary>
    public static float4 FromHex(string hex)
    {
        var digits = hex.AsSpan().TrimStart('#');
        if (digits.Length is not (6 or 8)
            || !uint.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var value))
            throw new FormatException($"'{hex}' is no colour: it needs six or eight hexadecimal digits.");
        if (digits.Length == 6)
            value = value << 8 | 0xFF;
        return FromBytes((byte)(value >> 24), (byte)(value >> 16), (byte)(value >> 8), (byte)value);
    }

    public static float4 FromBytes(byte red, byte green, byte blue, byte opacity = 255) =>
        new(ToLinear(red / 255f), ToLinear(green / 255f), ToLinear(blue / 255f), opacity / 255f);

    /// <summary>The number that was spread over the four channels, each of which has 255 steps.</summary>
    public static float DecodeFloatRGBA(float4 colour) => CombatUtility.DecodeFloatRGBA(colour * 255);

    /// <summary>From what a screen is sent to the light it gives.</summary>
    public static float ToLinear(float shown) => shown <= 0.04045f ? shown / 12.92f : MathF.Pow((shown + 0.055f) / 1.055f, 2.4f);

    public static float ToScreen(float light) => light <= 0.0031308f ? light * 12.92f : 1.055f * MathF.Pow(light, 1 / 2.4f) - 0.055f;

    public static float4 ToScreen(float4 light) => new(ToScreen(light.X), ToScreen(light.Y), ToScreen(light.Z), light.W);
}
