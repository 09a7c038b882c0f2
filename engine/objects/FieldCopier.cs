using System.Reflection;
using System.Reflection.Emit;

namespace Engine.Objects;

/// <summary>
/// Copies the fields of one type, with code that is compiled at the type's first copy. Left out are delegates, native memory and
/// what is marked with <see cref="NonSerializedAttribute"/>: a copy has no listeners yet and must not free what another owns.
/// </summary>
internal static class FieldCopier
{
    private const BindingFlags OwnFields =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly MethodInfo Redirect = typeof(Copying).GetMethod(nameof(Copying.Redirect))!;
    private static readonly MethodInfo CopyAny = typeof(Copying).GetMethod(nameof(Copying.Copy))!;
    private static readonly Dictionary<Type, Action<object, object, Copying>> Compiled = [];

    /// <summary>The function that copies the fields of an object to its copy.</summary>
    public static Action<object, object, Copying> Of(Type type)
    {
        if (!Compiled.TryGetValue(type, out var copy))
            Compiled.Add(type, copy = Compile<Action<object, object, Copying>>(type));
        return copy;
    }

    /// <summary>A struct's two values are passed by reference.</summary>
    public static TDelegate Compile<TDelegate>(Type type) where TDelegate : Delegate
    {
        var argument = type.IsValueType ? type.MakeByRefType() : typeof(object);
        var method = new DynamicMethod("Copy" + type.Name, null, [argument, argument, typeof(Copying)], typeof(FieldCopier).Module, true);
        var code = method.GetILGenerator();
        for (var declaring = type; declaring != null && !IsBase(declaring); declaring = declaring.BaseType)
            CopyFields(code, declaring, []);
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<TDelegate>();
    }

    /// <summary>Whether an assignment is a full copy.</summary>
    public static bool IsPlain(Type type)
    {
        if (type.IsPrimitive || type.IsEnum || type == typeof(string))
            return !IsNative(type);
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

    private static void CopyFields(ILGenerator code, Type declaring, FieldInfo[] path)
    {
        foreach (var field in declaring.GetFields(OwnFields))
        {
            var type = field.FieldType;
            if (field.IsDefined(typeof(NonSerializedAttribute)) || type.IsSubclassOf(typeof(Delegate)) || IsNative(type))
                continue;
            if (type.IsValueType && !IsPlain(type))
            {
                CopyFields(code, type, [.. path, field]);
                continue;
            }
            if (!DataCopier.IsAuthoredType(type))
            {
                if (!field.IsPublic)
                    continue;
                throw new InvalidOperationException(
                    $"{declaring}.{field.Name} can't be copied. " +
                    $"If content makes it, mark {type} as [Authored]; if not, mark the field as [NonSerialized].");
            }
            Load(code, OpCodes.Ldarg_1, path);
            if (IsPlain(type))
                LoadField(code, OpCodes.Ldarg_0, path, field);
            else if (type.IsSubclassOf(typeof(EngineObject)))
            {
                LoadField(code, OpCodes.Ldarg_0, path, field);
                code.Emit(OpCodes.Call, Redirect);
            }
            else
            {
                code.Emit(OpCodes.Ldarg_2);
                LoadField(code, OpCodes.Ldarg_0, path, field);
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

    private static void Load(ILGenerator code, OpCode argument, FieldInfo[] path)
    {
        code.Emit(argument);
        foreach (var field in path)
            code.Emit(OpCodes.Ldflda, field);
    }
}
