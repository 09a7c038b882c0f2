namespace Engine.Drawing;

/// <summary>The names of shader properties as numbers that stay the same until the program ends.</summary>
public static class ShaderProperty
{
    private static readonly Dictionary<string, int> Ids = [];
    private static readonly List<string> Names = [];

    public static int Id(string name)
    {
        lock (Ids)
        {
            if (Ids.TryGetValue(name, out var id))
                return id;
            id = Names.Count;
            Names.Add(name);
            Ids.Add(name, id);
            return id;
        }
    }

    public static string Name(int id)
    {
        lock (Ids)
            return Names[id];
    }
}
