namespace Engine.Drawing;

/// <summary>The names of the 32 layers that objects lie on and cameras choose by.</summary>
public static class Layers
{
    public const int Count = 32;

    public const int Default = 0;

    private static readonly string[] Names = new string[Count];

    static Layers()
    {
        Names[Default] = "Default";
        Names[1] = "UI";
        Names[2] = "UiFX";
        Names[3] = "Hud";
        Names[4] = "StaticCaster";
        Names[5] = "DynamicCaster";
        Names[6] = "Distortion";
        Names[7] = "BoundInner";
        Names[8] = "BoundOuter";
        Names[9] = "Liquid";
        Names[10] = "Top3D";
        Names[11] = "Top3DLiquid";
    }

    /// <summary>The number of the layer of this name, or -1.</summary>
    public static int Find(string name) => Array.IndexOf(Names, name);

    public static string Name(int layer) => Names[layer] ?? "";

    /// <summary>The mask that chooses these layers. An unknown name is an error.</summary>
    public static uint Mask(params ReadOnlySpan<string> names)
    {
        var mask = 0u;
        foreach (var name in names)
        {
            var layer = Find(name);
            if (layer < 0)
                throw new ArgumentException($"There is no layer '{name}'.", nameof(names));
            mask |= 1u << layer;
        }
        return mask;
    }
}
