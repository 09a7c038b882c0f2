using System.Reflection;
using Engine.Objects;

namespace Engine.Content;

/// <summary>
/// The authored members of a type: its public fields, and for components and assets also the public properties that can be set. Left out
/// is what is marked with <see cref="NonSerializedAttribute"/>.
/// </summary>
internal sealed class AuthoredMembers
{
    private static readonly Dictionary<Type, AuthoredMembers> All = [];

    private readonly Dictionary<string, Member> _members = new(StringComparer.Ordinal);

    private AuthoredMembers(Type type)
    {
        // The members of the most derived type come first and hide those of the same name.
        for (var declaring = type; declaring != null && declaring != typeof(object); declaring = declaring.BaseType)
        {
            foreach (var member in declaring.GetMembers(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly))
            {
                if (member is FieldInfo field && !field.IsDefined(typeof(NonSerializedAttribute)))
                    _members.TryAdd(field.Name, new(field.FieldType, field.GetValue, field.IsInitOnly ? null : field.SetValue));
                else if (member is PropertyInfo { SetMethod.IsPublic: true, GetMethod: not null } property
                    && property.GetIndexParameters().Length == 0 && IsAuthored(declaring))
                    _members.TryAdd(property.Name, new(property.PropertyType, property.GetValue, property.SetValue));
            }
        }
    }

    public IReadOnlyCollection<string> Names => _members.Keys;

    public static AuthoredMembers Of(Type type)
    {
        lock (All)
        {
            if (!All.TryGetValue(type, out var members))
                All.Add(type, members = new(type));
            return members;
        }
    }

    /// <summary>The only member, if there is just one.</summary>
    public Member? Single => _members.Count == 1 ? _members.Values.First() : null;

    public Member? Find(string name) => _members.GetValueOrDefault(name);

    /// <summary>What all objects have is authored by the object itself, not among a component's settings.</summary>
    private static bool IsAuthored(Type declaring) =>
        declaring.IsSubclassOf(typeof(EngineObject)) && declaring != typeof(Component) && !declaring.IsAssignableTo(typeof(Transform));

    /// <summary>An authored field or property. One without a setter is filled in place.</summary>
    internal sealed record Member(Type Type, Func<object, object?> Get, Action<object, object?>? Set);
}
