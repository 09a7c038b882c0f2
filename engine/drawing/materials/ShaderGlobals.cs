/*
 * Keeps one table of values for the whole program, by property number, and the set of keywords
 * that are switched on. KeywordVersion tells a reader whether that set has changed since it last
 * looked.
 */
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>Values that shaders read where neither the material nor the shader's defaults give one. They stay until set anew.</summary>
public static class ShaderGlobals
{
    private static readonly HashSet<string> KeywordSet = [];

    internal static PropertyTable Values { get; } = new();
    internal static IReadOnlySet<string> Keywords => KeywordSet;
    internal static uint KeywordVersion { get; private set; }

    /// <summary>
    /// The number goes into x, so GetVector gives (value, 0, 0, 0) for it.
    /// </summary>
    public static void Set(int property, float value) => Values.Set(property, new float4(value, 0, 0, 0));
    public static void Set(int property, float4 value) => Values.Set(property, value);
    public static void Set(int property, in float4x4 value) => Values.Set(property, value);
    public static void Set(int property, Texture? value) => Values.Set(property, value);

    public static float4 GetVector(int property) => Values.TryGet(property, out float4 value) ? value : default;
    public static float4x4 GetMatrix(int property) => Values.TryGet(property, out float4x4 value) ? value : float4x4.Identity;
    public static Texture? GetTexture(int property) => Values.TryGet(property, out Texture? value) ? value : null;

    public static void SetKeyword(string keyword, bool enabled)
    {
        // Add and Remove return true only for a real change, so enabling a keyword twice raises
        // the version once.
        if (enabled ? KeywordSet.Add(keyword) : KeywordSet.Remove(keyword))
            KeywordVersion++;
    }
}
