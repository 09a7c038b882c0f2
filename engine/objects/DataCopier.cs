/*
 * Deep-copies data by type: Of picks a copier for a type once and keeps it, and Copy builds the
 * new object, hands it to Copying.Remember and then fills it. Records are filled through
 * FieldCopier, arrays and collections through ElementCopier, and both call back into Copying for
 * nested references. Remember has to come before the filling, so that data which leads back to its
 * owner can meet the copy already begun.
 */
using System.Reflection;
using System.Runtime.CompilerServices;
using Engine.Content;

namespace Engine.Objects;

/// <summary>Copies records, arrays and collections of one type.</summary>
internal abstract class DataCopier(Type type)
{
    private static readonly Dictionary<Type, DataCopier> All = [];

    public bool IsAuthored { get; } = IsAuthoredType(type);

    public static DataCopier Of(Type type)
    {
        if (!All.TryGetValue(type, out var copier))
            All.Add(type, copier = Make(type));
        return copier;
    }

    /// <summary>Whether content may have made what a field of this type holds.</summary>
    public static bool IsAuthoredType(Type type)
    {
        if (type.IsValueType || type.IsInterface || type == typeof(object) || type == typeof(string)
            || type.IsAssignableTo(typeof(EngineObject)) || AuthoredAttribute.Covers(type))
            return true;
        var element = FindElement(type);
        // A dictionary's element is a KeyValuePair, which would pass as a value type. So the type
        // of its values decides: a dictionary from string to Foo is authored if Foo is.
        if (element is { IsGenericType: true } && element.GetGenericTypeDefinition() == typeof(KeyValuePair<,>))
            element = element.GenericTypeArguments[1];
        // Nested collections are unwrapped step by step: a list of int arrays leads to int and
        // passes. Comparing with the type itself keeps a collection of its own kind from recursing
        // forever.
        return element != null && element != type && IsAuthoredType(element);
    }

    /// <summary>The copy may be the object that the copy's constructor has made for the same field.</summary>
    public abstract object Copy(object original, object? made, Copying work);

    private static DataCopier Make(Type type)
    {
        if (type.IsArray)
            return Make(typeof(ArrayCopier<>), type.GetElementType()!);
        if (type.IsValueType)
            return new BoxCopier(type);
        var root = type;
        // A class derived from List stops at List and gets a CollectionCopier. One that derives
        // from object and implements ICollection itself is copied as a record.
        while (!FieldCopier.IsBase(root))
            root = root.BaseType!;
        return root == typeof(object) ? new RecordCopier(type) : Make(typeof(CollectionCopier<,>), type, FindElement(type)!);
    }

    private static DataCopier Make(Type copier, params Type[] types) =>
        (DataCopier)Activator.CreateInstance(copier.MakeGenericType(types))!;

    /// <summary>What an array or a collection holds.</summary>
    private static Type? FindElement(Type type)
    {
        if (type.IsArray)
            return type.GetElementType();
        var collection = Array.Find(type.GetInterfaces(), i => i.IsGenericType && i.GetGenericTypeDefinition() == typeof(ICollection<>));
        return collection?.GenericTypeArguments[0];
    }
}

/// <summary>A boxed value doesn't change.</summary>
internal sealed class BoxCopier(Type type) : DataCopier(type)
{
    public override object Copy(object original, object? made, Copying work) => original;
}

internal sealed class RecordCopier(Type type) : DataCopier(type)
{
    /// <summary>
    /// Private constructors count too. Without a parameterless one the copy starts with zeroed
    /// fields, and those that FieldCopier leaves out stay so.
    /// </summary>
    private readonly bool _hasConstructor =
        type.GetConstructor(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic, []) != null;
    private readonly FieldCopier _fields = FieldCopier.Of(type);

    public override object Copy(object original, object? made, Copying work)
    {
        // A long chain of records ends the copying, not the program.
        RuntimeHelpers.EnsureSufficientExecutionStack();
        var type = original.GetType();
        var copy = _hasConstructor ? Activator.CreateInstance(type, true)! : RuntimeHelpers.GetUninitializedObject(type);
        work.Remember(original, copy);
        _fields.Copy(original, copy, work);
        return copy;
    }
}

internal sealed class ArrayCopier<T>() : DataCopier(typeof(T[]))
{
    public override object Copy(object original, object? made, Copying work)
    {
        var copy = (T[])((T[])original).Clone();
        work.Remember(original, copy);
        // Clone has already finished an array of plain elements, such as int. Other elements still
        // share data with the original and are replaced in place.
        if (!ElementCopier<T>.IsPlain)
        {
            foreach (ref var element in copy.AsSpan())
                element = ElementCopier<T>.Copy(element, work);
        }
        return copy;
    }
}

/// <summary>A list, set or dictionary of the runtime, or a class that derives from one.</summary>
internal sealed class CollectionCopier<TCollection, T>() : DataCopier(typeof(TCollection)) where TCollection : class, ICollection<T>, new()
{
    private readonly FieldCopier? _fields = FieldCopier.IsBase(typeof(TCollection)) ? null : FieldCopier.Of(typeof(TCollection));

    public override object Copy(object original, object? made, Copying work)
    {
        // The constructor knows how keys are compared.
        var copy = made?.GetType() == typeof(TCollection) ? (TCollection)made : new TCollection();
        work.Remember(original, copy);
        // The constructor may have filled the collection: had it put a key into a dictionary,
        // adding the original's equal key would throw.
        copy.Clear();
        foreach (var element in (TCollection)original)
            copy.Add(ElementCopier<T>.Copy(element, work));
        _fields?.Copy(original, copy, work);
        return copy;
    }
}

internal static class ElementCopier<T>
{
    /// <summary>
    /// Must stay above CopyFields, whose initializer reads it: static fields are initialized in the
    /// order of the text.
    /// </summary>
    public static readonly bool IsPlain = FieldCopier.IsPlain(typeof(T));

    private static readonly CopyValue? CopyFields =
        !IsPlain && typeof(T).IsValueType ? FieldCopier.Of(typeof(T)).Compile<CopyValue>() : null;

    private delegate void CopyValue(ref T from, ref T to, Copying work);

    public static T Copy(T value, Copying work)
    {
        if (IsPlain)
            return value;
        // No delegate means that T is a reference type here. If Copying returns null, the element
        // itself goes into the copy.
        if (CopyFields == null)
            return (T?)work.Copy(value, null) ?? value;
        var copy = default(T)!;
        CopyFields(ref value, ref copy, work);
        return copy;
    }
}
