using System.Reflection;
using System.Runtime.CompilerServices;

namespace Engine.Entities;

/// <summary>A value that every entity has for itself. A struct without fields is a tag and takes no room.</summary>
public interface IEntityComponent;

/// <summary>An element of a list that every entity has for itself.</summary>
public interface IEntityBufferElement;

/// <summary>A value that all entities of a chunk share. Entities whose values are equal, by its own equality, lie together.</summary>
public interface ISharedEntityComponent;

/// <summary>An object that belongs to an entity. It is meant for the few that a world's singleton carries.</summary>
public interface IManagedEntityComponent;

/// <summary>How many elements of a buffer lie beside the entity. Appending from many threads at once goes no further than that.</summary>
[AttributeUsage(AttributeTargets.Struct)]
public sealed class InlineCapacityAttribute(int elements) : Attribute
{
    public int Elements { get; } = elements;
}

/// <summary>The kinds of components, in the order in which an archetype lists its types.</summary>
internal enum ComponentKind { Entity, Value, Buffer, Managed, Tag, Shared }

/// <summary>
/// The types that entities may have, by number. An assembly's types get their numbers when it is registered, in the order of their
/// full names, and keep them for ever.
/// </summary>
public static class ComponentRegistry
{
    private const int DefaultInlineCapacity = 8;

    private static readonly Dictionary<Type, int> Indexes = [];
    private static readonly HashSet<Assembly> Assemblies = [];
    private static ComponentInfo[] _types =
        [new(typeof(Entity), ComponentKind.Entity, Unsafe.SizeOf<Entity>(), Unsafe.SizeOf<Entity>(), 0)];

    static ComponentRegistry() => Register(typeof(ComponentRegistry).Assembly);

    public static int Count => _types.Length;

    /// <summary>Registers all component types of an assembly. A second time does nothing.</summary>
    public static void Register(Assembly assembly)
    {
        if (Assemblies.Contains(assembly))
            return;
        var added = assembly.GetTypes()
            .Where(type => !type.IsInterface && !type.IsAbstract && !type.IsGenericTypeDefinition && KindsOf(type).Any())
            .OrderBy(type => type.FullName, StringComparer.Ordinal)
            .Select(Describe)
            .ToArray();
        for (var i = 0; i < added.Length; i++)
            Indexes.Add(added[i].Type, _types.Length + i);
        _types = [.. _types, .. added];
        Assemblies.Add(assembly);
    }

    /// <summary>The number of a component type, or of the element type of a buffer.</summary>
    public static int IndexOf<T>()
    {
        var index = Known<T>.Index;
        return index != 0 ? index : Known<T>.Index = IndexOf(typeof(T));
    }

    public static int IndexOf(Type type) => Indexes.TryGetValue(type, out var index)
        ? index
        : throw new InvalidOperationException($"{type} isn't a component type of a registered assembly.");

    public static Type TypeOf(int index) => _types[index].Type;

    public static bool IsBuffer(int index) => _types[index].Kind == ComponentKind.Buffer;

    /// <summary>The bytes of the value, or of one element of the buffer; 0 for a tag.</summary>
    public static int SizeOf(int index) => _types[index].ElementSize;

    internal static ComponentInfo Info(int index) => _types[index];

    private static IEnumerable<ComponentKind> KindsOf(Type type)
    {
        if (type.IsAssignableTo(typeof(IEntityComponent)))
            yield return ComponentKind.Value;
        if (type.IsAssignableTo(typeof(IEntityBufferElement)))
            yield return ComponentKind.Buffer;
        if (type.IsAssignableTo(typeof(IManagedEntityComponent)))
            yield return ComponentKind.Managed;
        if (type.IsAssignableTo(typeof(ISharedEntityComponent)))
            yield return ComponentKind.Shared;
    }

    private static ComponentInfo Describe(Type type)
    {
        var kind = KindsOf(type).First();
        if (KindsOf(type).Skip(1).Any())
            throw new InvalidOperationException($"{type} says that it is several kinds of component.");
        if (kind == ComponentKind.Managed)
            return new(type, kind, sizeof(int), sizeof(int), 0);
        if (kind == ComponentKind.Shared)
            return new(type, kind, 0, 0, 0);

        if (!type.IsValueType || HasReferences(type))
            throw new InvalidOperationException($"{type} must be a struct without references: it lies in native memory.");
        var elementSize = RuntimeHelpers.SizeOf(type.TypeHandle);
        if (kind == ComponentKind.Value && !HasFields(type))
        {
            return elementSize == 1
                ? new(type, ComponentKind.Tag, 0, 0, 0)
                : throw new InvalidOperationException($"{type} has a size but no fields: give it fields, or no size to make it a tag.");
        }
        var inlineCapacity = 0;
        var size = elementSize;
        if (kind == ComponentKind.Buffer)
        {
            inlineCapacity = type.GetCustomAttribute<InlineCapacityAttribute>()?.Elements ?? DefaultInlineCapacity;
            size = (Unsafe.SizeOf<BufferHeader>() + inlineCapacity * elementSize + 7) & ~7;
        }
        if (size > ushort.MaxValue)
            throw new InvalidOperationException($"{type} takes {size} bytes an entity; {ushort.MaxValue} is the most.");
        return new(type, kind, size, elementSize, inlineCapacity);
    }

    private static bool HasFields(Type type) =>
        type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic).Length != 0;

    private static bool HasReferences(Type type) => (bool)typeof(RuntimeHelpers)
        .GetMethod(nameof(RuntimeHelpers.IsReferenceOrContainsReferences))!.MakeGenericMethod(type).Invoke(null, null)!;

    private static class Known<T>
    {
        public static int Index;
    }
}

/// <summary>What an archetype needs to know of a type. The size is that of an entity's share of a chunk.</summary>
internal readonly record struct ComponentInfo(Type Type, ComponentKind Kind, int Size, int ElementSize, int InlineCapacity);
