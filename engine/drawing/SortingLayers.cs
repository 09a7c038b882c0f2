namespace Engine.Drawing;

/// <summary>The names of the layers in which transparent things are sorted, the lowest first.</summary>
public static class SortingLayers
{
    private static readonly string[] Names = ["Default", "Foreground", "New Layer 2"];

    internal static int Find(string name)
    {
        var layer = Array.IndexOf(Names, name);
        return layer >= 0 ? layer : throw new ArgumentException($"There is no sorting layer '{name}'.", nameof(name));
    }

    internal static string Name(int layer) => Names[layer];
}
