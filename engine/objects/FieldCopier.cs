/*
 * Copies the instance fields of a type into an object that already exists. The constructor gives
 * each field to be copied a Way; Copy then works through reflection at first and, for a type that
 * is copied often, through IL that Compile emits from the same list. CopyOneByOne and CopyFields
 * have to agree on what each Way does, so a new Way needs handling in both. Fields without a Way
 * keep what the target already holds.
 */
using System.Reflection;
using System.Reflection.Emit;
using System.Runtime.CompilerServices;

namespace Engine.Objects;

/// <summary>
/// Copies the fields of one type. Left out are delegates, native memory and what is marked with <see cref="NonSerializedAttribute"/>: a
/// copy has no listeners yet and must not free what another owns.
/// </summary>
internal sealed class FieldCopier
{
    /// <summary>Compiling code for a type takes as long as this many copies without it, and most types are copied a few times.</summary>
    private const int CopiesWithoutCode = 100;

    /// <summary>
    /// The constructor asks each class of the chain by itself, which also finds the private fields
    /// of base classes. Without DeclaredOnly, inherited public fields would be listed twice.
    /// </summary>
    private const BindingFlags OwnFields =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>
    /// GetMethod by name finds public methods and throws if there are overloads. The emitted calls
    /// also rely on Redirect being static and Copy taking the value and the made object.
    /// </summary>
    private static readonly MethodInfo Redirect = typeof(Copying).GetMethod(nameof(Copying.Redirect))!;
    private static readonly MethodInfo CopyAny = typeof(Copying).GetMethod(nameof(Copying.Copy))!;
    private static readonly Dictionary<Type, FieldCopier> All = [];

    private readonly Type _type;
    private readonly List<(FieldInfo Field, Way Way)> _fields = [];
    private Action<object, object, Copying>? _compiled;
    private int _copies;

    private FieldCopier(Type type)
    {
        _type = type;
        // Stops at the first base type. KeyValuePair isn't one, since IsBase accepts just classes
        // from the collections namespace, so its key and value are listed here.
        for (var declaring = type; declaring != null && !IsBase(declaring); declaring = declaring.BaseType)
        {
            foreach (var field in declaring.GetFields(OwnFields))
            {
                if (FindWay(field) is { } way)
                    _fields.Add((field, way));
            }
        }
    }

    /// <summary>How the value of a field gets into the copy.</summary>
    private enum Way { Assign, Redirect, CopyFields, CopyAny }

    public static FieldCopier Of(Type type)
    {
        if (!All.TryGetValue(type, out var copier))
            All.Add(type, copier = new(type));
        return copier;
    }

    /// <summary>Copies from an object to its copy.</summary>
    public void Copy(object from, object to, Copying work)
    {
        // The counter is compared before it grows: copies 1 to 100 use reflection, and number 101
        // compiles the code and runs it.
        if (_compiled == null && _copies++ == CopiesWithoutCode)
            _compiled = Compile<Action<object, object, Copying>>();
        if (_compiled != null)
            _compiled(from, to, work);
        else
            CopyOneByOne(from, to, work);
    }

    /// <summary>Compiles the same for callers who know the type. A struct's two values are passed by reference.</summary>
    public TDelegate Compile<TDelegate>() where TDelegate : Delegate
    {
        // A struct comes by reference so that writes reach the caller's variable. Objects come
        // untyped and no cast is emitted, so both must be instances of the type. The last argument
        // below skips visibility checks, which private fields need.
        var argument = _type.IsValueType ? _type.MakeByRefType() : typeof(object);
        var method = new DynamicMethod("Copy" + _type.Name, null, [argument, argument, typeof(Copying)], typeof(FieldCopier).Module, true);
        var code = method.GetILGenerator();
        CopyFields(code, []);
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<TDelegate>();
    }

    /// <summary>Whether an assignment is a full copy.</summary>
    public static bool IsPlain(Type type)
    {
        if (type.IsPrimitive || type.IsEnum || type == typeof(string))
            return !IsNative(type);
        // A struct of three floats is plain, one that holds a list or an nint isn't. Primitives
        // are answered above, which ends the recursion.
        return type.IsValueType && Array.TrueForAll(type.GetFields(OwnFields), field => IsPlain(field.FieldType));
    }

    /// <summary>The state of these is copied by other means.</summary>
    public static bool IsBase(Type type) =>
        type == typeof(object) || type == typeof(ValueType) || type == typeof(EngineObject) || type == typeof(Component)
        || type == typeof(Behaviour) || type == typeof(GameObject) || type == typeof(Transform) || type == typeof(RectTransform)
        || type.IsClass && type.Namespace == typeof(List<>).Namespace;

    private static bool IsNative(Type type) =>
        type.IsPointer || type.IsFunctionPointer || type == typeof(nint) || type == typeof(nuint)
        || type is { IsValueType: true, IsPrimitive: false, IsEnum: false }
            && Array.Exists(type.GetFields(OwnFields), field => IsNative(field.FieldType));

    /// <summary>None for a field that keeps what the copy's constructor put there.</summary>
    private static Way? FindWay(FieldInfo field)
    {
        var type = field.FieldType;
        // Tested before the other ways, so a struct with a pointer anywhere inside is left out
        // whole, not copied in part.
        if (field.IsDefined(typeof(NonSerializedAttribute)) || type.IsSubclassOf(typeof(Delegate)) || IsNative(type))
            return null;
        if (IsPlain(type))
            return Way.Assign;
        if (type.IsValueType)
            return Way.CopyFields;
        if (type.IsSubclassOf(typeof(EngineObject)))
            return Way.Redirect;
        if (DataCopier.IsAuthoredType(type))
            return Way.CopyAny;
        // A private field of a type that content can't make is skipped silently; a public one
        // throws as soon as a copier for the declaring type is requested, before anything is
        // copied.
        if (!field.IsPublic)
            return null;
        throw new InvalidOperationException(
            $"{field.DeclaringType}.{field.Name} can't be copied. " +
            $"If content makes it, mark {type} as [Authored]; if not, mark the field as [NonSerialized].");
    }

    private void CopyOneByOne(object from, object to, Copying work)
    {
        foreach (var (field, way) in _fields)
        {
            var value = field.GetValue(from);
            if (way == Way.Redirect)
                value = Copying.Redirect((EngineObject?)value);
            else if (way == Way.CopyAny)
                value = work.Copy(value, field.GetValue(to));
            else if (way == Way.CopyFields && value != null)
            {
                // Begins with the struct already in the target, so that its skipped fields keep
                // their values. A nullable without a value reads as null, hence the fallback. The
                // result is a box, which SetValue must write back.
                var copy = field.GetValue(to) ?? RuntimeHelpers.GetUninitializedObject(value.GetType());
                Of(value.GetType()).CopyOneByOne(value, copy, work);
                value = copy;
            }
            field.SetValue(to, value);
        }
    }

    /// <summary>
    /// The path holds the struct fields that lead to the current one. For B inside struct A it is
    /// [A], and the code does to.A.B = from.A.B in place, without boxing A.
    /// </summary>
    private void CopyFields(ILGenerator code, FieldInfo[] path)
    {
        foreach (var (field, way) in _fields)
        {
            if (way == Way.CopyFields)
            {
                Of(field.FieldType).CopyFields(code, [.. path, field]);
                continue;
            }
            // Stfld wants the target below the value, so its address is loaded first. For CopyAny
            // the Copying follows as the instance of the call, then the original value and the one
            // already in the target.
            Load(code, OpCodes.Ldarg_1, path);
            if (way == Way.CopyAny)
                code.Emit(OpCodes.Ldarg_2);
            LoadField(code, OpCodes.Ldarg_0, path, field);
            if (way == Way.Redirect)
                code.Emit(OpCodes.Call, Redirect);
            else if (way == Way.CopyAny)
            {
                LoadField(code, OpCodes.Ldarg_1, path, field);
                code.Emit(OpCodes.Call, CopyAny);
            }
            code.Emit(OpCodes.Stfld, field);
        }
    }

    private static void LoadField(ILGenerator code, OpCode argument, FieldInfo[] path, FieldInfo field)
    {
        Load(code, argument, path);
        code.Emit(OpCodes.Ldfld, field);
    }

    /// <summary>
    /// Ldflda takes an object or an address, so the same steps serve classes and structs passed by
    /// reference.
    /// </summary>
    private static void Load(ILGenerator code, OpCode argument, FieldInfo[] path)
    {
        code.Emit(argument);
        foreach (var field in path)
            code.Emit(OpCodes.Ldflda, field);
    }
}
