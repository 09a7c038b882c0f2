using System.Reflection;
using Engine.Entities;

namespace Engine.Content;

/// <summary>Takes in all that an assembly brings for content and worlds, in one call.</summary>
public static class ContentAssembly
{
    private static readonly HashSet<Assembly> Assemblies = [typeof(ContentAssembly).Assembly];

    /// <summary>Registers the authored types, the components of entities and the kinds of files. A second time does nothing.</summary>
    public static void Register(Assembly assembly)
    {
        if (!Assemblies.Add(assembly))
            return;
        TypeTable.Register(assembly);
        ComponentRegistry.Register(assembly);
        foreach (var type in assembly.GetTypes())
        {
            if (type is { IsAbstract: false, IsVisible: true } && type.IsAssignableTo(typeof(AssetKind)))
                AssetKind.Add((AssetKind)Activator.CreateInstance(type)!);
        }
    }
}
