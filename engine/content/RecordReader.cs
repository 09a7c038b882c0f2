using System.Collections;
using System.Reflection;
using System.Runtime.CompilerServices;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Content;

/// <summary>Finds what a record refers to outside its file.</summary>
public interface IAssetResolver
{
    /// <summary>The GUID of an asset that is only named.</summary>
    string FindGuid(AuthoredValue reference);

    /// <summary>The GUID of a named asset that must be of this type. The authors' tools refuse others.</summary>
    string FindGuid(AuthoredValue reference, Type type) => FindGuid(reference);

    /// <summary>An asset that is part of what refers to it.</summary>
    EngineObject? Find(AuthoredValue reference, Type type);

    /// <summary>Takes note of a record that has been read. The authors' tools look at some of them later.</summary>
    void OnRead(object record, AuthoredValue place) { }
}

/// <summary>
/// Makes the objects of one authored file. Constructors set the defaults, the file's fields overwrite them. A record that stands in
/// several places is written once, with a "$key", and named by "$ref" everywhere else.
/// </summary>
public class RecordReader(IAssetResolver assets)
{
    private const string TypeField = "$type";
    private const string KeyField = "$key";
    private const string ReferenceField = "$ref";

    private readonly Dictionary<string, AuthoredValue> _keys = [];
    private readonly Dictionary<AuthoredValue, object> _made = [];

    /// <summary>The values that are being filled. Unlike an object, a value can't be referred to before it is complete.</summary>
    private readonly HashSet<AuthoredValue> _unfinished = [];

    /// <summary>Fields of a file's root that tell about the asset, not what is in it.</summary>
    public static bool IsHeader(string field) => field is "$guid" or "$address" or "$id" or "$about";

    /// <summary>What a place of this type takes: the named object itself, or the component of that type on it.</summary>
    public static EngineObject Fit(EngineObject thing, Type type, AuthoredValue reference)
    {
        if (thing.GetType().IsAssignableTo(type))
            return thing;
        var owner = thing as GameObject ?? (thing as Component)?.GameObject;
        return owner?.GetComponentOf(type) ?? throw reference.Error($"{reference.Text} is a {thing.GetType().Name} and no {type.Name}");
    }

    /// <summary>Reads a file that is one record and refers to no assets.</summary>
    public static T ReadFile<T>(AuthoredValue root) where T : new()
    {
        var record = new T();
        new RecordReader(null!).Fill(record, root);
        return record;
    }

    /// <summary>Reads a file that holds one asset.</summary>
    public EngineObject ReadAsset(AuthoredValue root)
    {
        FindKeys(root.AsRecord());
        return (EngineObject)ReadRecord(typeof(ScriptableAsset), root);
    }

    /// <summary>Learns which records have keys, wherever they stand.</summary>
    protected void FindKeys(AuthoredValue value)
    {
        if (value.Kind == AuthoredKind.Record && value[KeyField] is { } key && !_keys.TryAdd(key.AsText(), value))
            throw key.Error($"there are two records with the key {key.Text}");
        foreach (var item in value.Items)
            FindKeys(item);
    }

    protected AuthoredValue FindKeyed(AuthoredValue reference, string key) =>
        _keys.GetValueOrDefault(key) ?? throw reference.Error($"this file has no record with the key {key}");

    protected object? Read(Type type, AuthoredValue value, object? made = null)
    {
        if (value.Kind == AuthoredKind.Missing)
        {
            if (type.IsValueType && Nullable.GetUnderlyingType(type) == null)
                throw value.Error($"a value of type {type.Name} can't be missing");
            return null;
        }
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (ReadPlain(type, value) is { } plain)
            return plain;
        if (type.IsAssignableTo(typeof(AssetReference)))
            return AssetReference.Make(type, value, assets);
        if (type == typeof(Shader))
            return Shader.Find(value.AsText()) ?? throw value.Error($"there is no shader {value.Text}");
        if (type == typeof(ComputeShader))
            return ComputeShader.Find(value.AsText()) ?? throw value.Error($"there is no compute shader {value.Text}");
        if (type.IsAssignableTo(typeof(EngineObject)) && value.Kind == AuthoredKind.Text)
            return ReadObject(type, value);
        if (type.IsArray)
            return ReadArray(type.GetElementType()!, value);
        if (FindCollection(type) is { } collection)
            return ReadCollection(type, collection, value, made);
        if (value.Kind != AuthoredKind.Record && FindConversion(type) is { } conversion)
            return conversion.Invoke(null, [Read(conversion.GetParameters()[0].ParameterType, value)]);
        return ReadRecord(type, value);
    }

    /// <summary>An object that is named by a text.</summary>
    protected virtual object? ReadObject(Type type, AuthoredValue value) => assets.Find(value, type);

    protected void Fill(object target, AuthoredValue value)
    {
        var members = AuthoredMembers.Of(target.GetType());
        foreach (var item in value.AsRecord().Items)
        {
            if (item.Name is TypeField or KeyField || IsHeader(item.Name) && item.Path == item.Name)
                continue;
            var member = members.Find(item.Name)
                ?? throw item.Error($"{target.GetType().Name} has no field {item.Name}{Spelling.SuggestOrList(item.Name, members.Names)}");
            if (member.Set == null && FindCollection(member.Type) == null)
                throw item.Error("this field can't be set");
            var read = Read(member.Type, item, member.Get(target));
            try { member.Set?.Invoke(target, read); }
            catch (Exception exception) { throw item.Error((exception.InnerException ?? exception).Message, exception); }
        }
    }

    protected static object Make(Type type, AuthoredValue value)
    {
        try { return Activator.CreateInstance(type)!; }
        catch (MissingMethodException)
        {
            throw value.Error($"{type.Name} can't be made by content: it has no constructor without arguments");
        }
        catch (TargetInvocationException exception) { throw value.Error(exception.InnerException!.Message, exception.InnerException); }
    }

    /// <summary>The type that a record names, or the expected one.</summary>
    protected static Type FindType(Type expected, AuthoredValue value)
    {
        if (value[TypeField] is not { } name)
        {
            if (expected.IsAbstract || expected == typeof(object))
                throw value.Error($"{TypeField} is missing: this place takes several kinds of {expected.Name}");
            return expected;
        }
        var type = TypeTable.Find(name);
        return type.IsAssignableTo(expected) ? type : throw name.Error($"{type.Name} is no {expected.Name}");
    }

    private static object? ReadPlain(Type type, AuthoredValue value)
    {
        if (type.IsEnum)
            return ReadEnum(type, value);
        return Type.GetTypeCode(type) switch
        {
            TypeCode.String => value.AsText(),
            TypeCode.Char => value.AsText() is [var letter] ? letter : throw value.Error("one letter belongs here"),
            TypeCode.Boolean => value.AsTruth(),
            TypeCode.Int32 => value.AsNumber<int>(),
            TypeCode.Single => value.AsNumber<float>(),
            TypeCode.Double => value.AsNumber<double>(),
            TypeCode.Int64 => value.AsNumber<long>(),
            TypeCode.UInt64 => value.AsNumber<ulong>(),
            TypeCode.UInt32 when value.Kind == AuthoredKind.Text => ReadLayers(value),
            TypeCode.UInt32 => value.AsNumber<uint>(),
            TypeCode.Byte => value.AsNumber<byte>(),
            TypeCode.SByte => value.AsNumber<sbyte>(),
            TypeCode.Int16 => value.AsNumber<short>(),
            TypeCode.UInt16 => value.AsNumber<ushort>(),
            _ => type switch
            {
                _ when type == typeof(float2) => ReadVector(value, 2, n => new float2(n)),
                _ when type == typeof(float3) => ReadVector(value, 3, n => new float3(n)),
                _ when type == typeof(float4) && value.Kind == AuthoredKind.Text => ReadColour(value),
                _ when type == typeof(float4) => ReadVector(value, 4, n => new float4(n)),
                _ when type == typeof(Quaternion) => ReadVector(value, 3, n => Mathematics.FromEuler(new(n))),
                _ when type == typeof(int2) => ReadIntegers(value, 2, n => new int2(n[0], n[1])),
                _ when type == typeof(int3) => ReadIntegers(value, 3, n => new int3(n[0], n[1], n[2])),
                _ when type == typeof(int4) => ReadIntegers(value, 4, n => new int4(n[0], n[1], n[2], n[3])),
                _ => null,
            },
        };
    }

    private static object ReadVector(AuthoredValue value, int count, Func<float[], object> make) => make(value.AsNumbers(count));

    private static object ReadIntegers(AuthoredValue value, int count, Func<List<int>, object> make)
    {
        var items = value.AsList();
        return items.Count == count
            ? make(items.ConvertAll(item => item.AsNumber<int>()))
            : throw value.Error($"{count} whole numbers belong here");
    }

    /// <summary>A value like "#RRGGBB", or the name of a colour of the palette.</summary>
    private static object ReadColour(AuthoredValue value)
    {
        try { return value.Text.StartsWith('#') ? Colour.FromHex(value.Text) : Palette.Shared[value.Text]; }
        catch (FormatException exception) { throw value.Error(exception.Message); }
    }

    /// <summary>Reads an enumeration's member by name, or several flags with commas between them; an empty text sets none.</summary>
    private static object ReadEnum(Type type, AuthoredValue value)
    {
        var text = value.AsText();
        if (text.Length == 0 && type.IsDefined(typeof(FlagsAttribute), false))
            return Enum.ToObject(type, 0);
        if (Array.TrueForAll(text.Split(',', StringSplitOptions.TrimEntries), name => Enum.IsDefined(type, name)))
            return Enum.Parse(type, text);
        throw value.Error($"{type.Name} has no {text}{Spelling.SuggestOrList(text, Enum.GetNames(type))}");
    }

    /// <summary>Reads the mask of one or more layers with commas between their names.</summary>
    private static object ReadLayers(AuthoredValue value)
    {
        try { return Layers.Mask(value.Text.Split(',', StringSplitOptions.TrimEntries)); }
        catch (ArgumentException exception) { throw value.Error(exception.Message); }
    }

    private static Type? FindCollection(Type type) => type == typeof(string) || type.IsArray ? null : Array.Find(
        [type, .. type.GetInterfaces()], i => i.IsGenericType && i.GetGenericTypeDefinition() == typeof(ICollection<>));

    /// <summary>A record that code makes of one plain value, by its only implicit conversion, may be written as that value too.</summary>
    private static MethodInfo? FindConversion(Type type)
    {
        var conversions = type.GetMember("op_Implicit", BindingFlags.Static | BindingFlags.Public).Cast<MethodInfo>()
            .Where(method => method.ReturnType == type).ToArray();
        return conversions.Length == 1 ? conversions[0] : null;
    }

    private Array ReadArray(Type element, AuthoredValue value)
    {
        var items = value.AsList();
        var array = Array.CreateInstance(element, items.Count);
        for (var i = 0; i < items.Count; i++)
            array.SetValue(Read(element, items[i]), i);
        return array;
    }

    private object ReadCollection(Type type, Type collection, AuthoredValue value, object? made)
    {
        var element = collection.GenericTypeArguments[0];
        // What the constructor made may compare keys in its own way.
        var target = made ?? (type.IsInterface ? Activator.CreateInstance(typeof(List<>).MakeGenericType(element))! : Make(type, value));
        // A list that keeps more than its elements, weights for example, shows that as a field: it is authored in the list's place.
        if (AuthoredMembers.Of(target.GetType()).Single is { } entries)
        {
            Read(entries.Type, value, entries.Get(target));
            return target;
        }
        collection.GetMethod(nameof(ICollection<int>.Clear))!.Invoke(target, null);
        if (target is IDictionary dictionary)
        {
            var types = element.GenericTypeArguments;
            if (types[0] != typeof(string))
                throw value.Error("only maps with texts as keys can be authored");
            foreach (var item in value.AsRecord().Items)
                dictionary.Add(item.Name, Read(types[1], item));
            return target;
        }
        var add = collection.GetMethod(nameof(ICollection<int>.Add))!;
        foreach (var item in value.AsList())
            add.Invoke(target, [Read(element, item)]);
        return target;
    }

    private object ReadRecord(Type expected, AuthoredValue value)
    {
        value.AsRecord();
        // Records can lead to each other without end, the stack can't.
        if (!RuntimeHelpers.TryEnsureSufficientExecutionStack())
            throw value.Error("too many records lead to each other");
        var reference = value[ReferenceField];
        if (reference != null)
        {
            if (value.Items.Count > 1)
                throw value.Error($"beside {ReferenceField} nothing else can stand");
            value = FindKeyed(reference, reference.AsText());
        }
        if (_made.TryGetValue(value, out var made))
            return made.GetType().IsAssignableTo(expected) ? made : throw value.Error($"{made.GetType().Name} is no {expected.Name}");
        made = Make(FindType(expected, value), value);
        if (made.GetType().IsValueType)
        {
            if (!_unfinished.Add(value))
                throw reference!.Error($"the value {reference.Text} would be a part of itself");
            Fill(made, value);
            _unfinished.Remove(value);
            assets?.OnRead(made, value);
            return made;
        }
        // The record is noted before it is filled, since what is inside may refer back to it.
        _made.Add(value, made);
        Fill(made, value);
        // What refers to nothing may be read without it.
        assets?.OnRead(made, value);
        return made;
    }
}
