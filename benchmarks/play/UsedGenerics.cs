using System.Collections.Concurrent;
using System.Diagnostics.Tracing;
using System.Reflection;
using System.Reflection.Emit;

namespace Benchmarks.Play;

/// <summary>
/// The generic methods that the game runs. The precompiler sees only some of them by itself, and takes the others from the files that
/// are written here. Nothing precompiled may run meanwhile, since only what is compiled is heard of.
/// </summary>
internal sealed class UsedGenerics : EventListener
{
    /// <summary>The setting that asks for the files and says where.</summary>
    public const string FolderVariable = "CITY_GENERICS";

    private const EventKeywords Compilation = (EventKeywords)0x10;
    private const int MethodLoaded = 143;

    private static readonly string[] Floors = ["Game", "Framework", "Engine"];
    private static readonly string OwnName = typeof(UsedGenerics).Assembly.GetName().Name!;

    /// <summary>The types that have the methods, by the methods' handles.</summary>
    private readonly ConcurrentDictionary<ulong, string> _types = [];

    /// <summary>Writes a file for each floor: a library with a method that names all those that are to be compiled.</summary>
    public void Write(string folder)
    {
        var methods =
            from used in _types
            let method = Find(used.Key, used.Value)
            where method != null && !IsReplaced(method)
            select method;
        foreach (var floor in methods.GroupBy(FindFloor).Where(floor => floor.Key != OwnName))
        {
            var library = new PersistedAssemblyBuilder(new("Generics"), typeof(object).Assembly);
            var module = library.DefineDynamicModule("Generics");
            var list = Define(module, "Methods", floor.Select(method => GetToken(module, method)));
            Define(module, "AssemblyDictionary", [module.GetMethodMetadataToken(list)], floor.Key);
            module.CreateGlobalFunctions();
            library.Save(Path.Combine(folder, floor.Key + ".mibc"));
        }
    }

    protected override void OnEventSourceCreated(EventSource source)
    {
        if (source.Name == "Microsoft-Windows-DotNETRuntime")
            EnableEvents(source, EventLevel.Verbose, Compilation);
    }

    protected override void OnEventWritten(EventWrittenEventArgs compiled)
    {
        if (compiled is { EventId: MethodLoaded, Payload: [ulong method, _, _, _, _, _, string type, _, string signature, ..] }
            && (type.Contains('`') || signature.Contains("generic ")))
            _types[method] = type;
    }

    /// <summary>Makes a method that names others.</summary>
    private static MethodBuilder Define(ModuleBuilder module, string name, IEnumerable<int> methods, string? group = null)
    {
        var defined = module.DefineGlobalMethod(name, MethodAttributes.Public | MethodAttributes.Static, typeof(void), []);
        var code = defined.GetILGenerator();
        if (group != null)
            code.Emit(OpCodes.Ldstr, group);
        foreach (var method in methods)
        {
            code.Emit(OpCodes.Ldtoken, method);
            code.Emit(OpCodes.Pop);
        }
        code.Emit(OpCodes.Ret);
        return defined;
    }

    private static int GetToken(ModuleBuilder module, MethodBase method) =>
        method is MethodInfo function
            ? module.GetMethodMetadataToken(function)
            : module.GetMethodMetadataToken((ConstructorInfo)method);

    private static MethodBase? Find(ulong handle, string typeName)
    {
        var type = Type.GetType(typeName, null, (_, name, _) => FindType(name));
        return type == null ? null : MethodBase.GetMethodFromHandle(RuntimeMethodHandle.FromIntPtr((nint)handle), type.TypeHandle);
    }

    /// <summary>
    /// Whether the runtime's compiler has better code for a method, or for what it calls. The precompiler hasn't: comparing two values of
    /// an enum would leave garbage.
    /// </summary>
    private static bool IsReplaced(MethodBase method) =>
        method.DeclaringType!.Name.StartsWith("Enum", StringComparison.Ordinal)
        || method.CustomAttributes.Any(mark => mark.AttributeType.Name == "IntrinsicAttribute");

    /// <summary>None where several libraries have a type of that name.</summary>
    private static Type? FindType(string name)
    {
        var types = AppDomain.CurrentDomain.GetAssemblies().Select(assembly => assembly.GetType(name)).OfType<Type>();
        return types.Distinct().ToArray() is [var type] ? type : null;
    }

    /// <summary>The highest floor that a method names. What only names the runtime's types is compiled with the lowest.</summary>
    private static string FindFloor(MethodBase method)
    {
        var named = FindAssemblies(method.DeclaringType!).Concat(
            method.IsGenericMethod ? method.GetGenericArguments().SelectMany(FindAssemblies) : []).ToHashSet();
        return named.Contains(OwnName) ? OwnName : Array.Find(Floors, named.Contains) ?? Floors[^1];
    }

    private static IEnumerable<string> FindAssemblies(Type type) =>
        type.GetGenericArguments().SelectMany(FindAssemblies).Append(type.Assembly.GetName().Name!);
}
