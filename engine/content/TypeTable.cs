using System.Reflection;

namespace Engine.Content;

/// <summary>
/// The types that content may name, by their plain names. An assembly's authored types join when it is registered, before its
/// content is read; two of one name stop the start.
/// </summary>
public static class TypeTable
{
    public static void Register(Assembly assembly) => throw new NotImplementedException();

    public static Type? Find(string name) => throw new NotImplementedException();
}

/// <summary>
/// Content may make objects of this type and of those that derive from it. They belong to what holds them and are copied with it.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Interface)]
public sealed class AuthoredAttribute : Attribute
{
    public static bool Covers(Type type) =>
        type.IsDefined(typeof(AuthoredAttribute)) || Array.Exists(type.GetInterfaces(), i => i.IsDefined(typeof(AuthoredAttribute)));
}
