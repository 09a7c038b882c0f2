using System.Reflection;
using Engine.Objects;

namespace Engine.Content;

/// <summary>
/// The types that content may name, by their plain names. An assembly's authored types join when it is registered, before its
/// content is read; two of one name stop the start.
/// </summary>
public static class TypeTable
{
    private static readonly Dictionary<string, Type> Types = new(StringComparer.Ordinal);
    private static readonly HashSet<Assembly> Assemblies = [];

    static TypeTable() => Register(typeof(TypeTable).Assembly);

    public static IEnumerable<Type> All => Types.Values;

    /// <summary>Adds the assembly's assets, components and authored records. Generic and abstract types can't be named.</summary>
    public static void Register(Assembly assembly)
    {
        if (!Assemblies.Add(assembly))
            return;
        foreach (var type in assembly.GetTypes())
        {
            if (type is not { IsAbstract: false, IsGenericTypeDefinition: false } || !type.IsVisible)
                continue;
            if (!type.IsAssignableTo(typeof(Component))
                && !type.IsAssignableTo(typeof(ScriptableAsset)) && !AuthoredAttribute.Covers(type))
                continue;
            if (!Types.TryAdd(type.Name, type))
                throw new InvalidOperationException($"Content can't tell {type} from {Types[type.Name]}: both are named {type.Name}.");
        }
    }

    public static Type? Find(string name) => Types.GetValueOrDefault(name);

    /// <summary>The type that a value of an authored file names.</summary>
    public static Type Find(AuthoredValue name) => Find(name.AsText())
        ?? throw name.Error($"there is no type {name.Text}{Suggest(name.Text, typeof(object))}");

    /// <summary>Ends a message about an unknown type of this kind.</summary>
    internal static string Suggest(string name, Type kind) =>
        Spelling.Suggest(name, Types.Values.Where(type => type.IsAssignableTo(kind)).Select(type => type.Name));
}

/// <summary>
/// Lets content make objects of this type and of those that derive from it. They belong to what holds them and are copied with it.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Interface)]
public sealed class AuthoredAttribute : Attribute
{
    public static bool Covers(Type type) =>
        type.IsDefined(typeof(AuthoredAttribute)) || Array.Exists(type.GetInterfaces(), i => i.IsDefined(typeof(AuthoredAttribute)));
}
