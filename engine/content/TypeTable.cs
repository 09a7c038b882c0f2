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

/// <summary>Content may make objects of this type and of those that derive from it.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Interface)]
public sealed class AuthoredAttribute : Attribute;
