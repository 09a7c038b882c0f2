using System.Collections;
using System.Reflection;
using Engine.Content;
using Engine.Machine;
using Engine.Objects;

namespace Framework.App;

/// <summary>The base of assets of which there is one.</summary>
public abstract class AssetSingleton<T> : ScriptableAsset where T : AssetSingleton<T>
{
    private static T? instance;

    protected AssetSingleton() => instance = (T)this;

    public static T? Instance => GetInstance();

    public static T? GetInstance() => instance;

    public virtual void OnAssetCreated() { }
}

/// <summary>The place where authoring tools keep the one asset of a type.</summary>
[AttributeUsage(AttributeTargets.Class)]
public class SingletonParamAttribute : Attribute
{
    public SingletonParamAttribute(string path)
    {
        if (string.IsNullOrEmpty(path))
            throw new InvalidOperationException("单例资源的存储路径不能为空");
        this.path = path;
    }

    public string path { get; }
}

/// <summary>The assemblies that are loaded before the game starts, in order.</summary>
[SingletonParam("HotUpdate")]
public class HotfixAssembliesData : AssetSingleton<HotfixAssembliesData>
{
    public List<AssetReference> assemblies = [];

    /// <summary>Further metadata for assemblies that were compiled ahead of time.</summary>
    public List<AssetReference> aotAssemblies = [];

    /// <summary>The loaded metadata, one for each of these assemblies; null where it could not be loaded.</summary>
    public static TextAsset?[] aotDllBytes { get; private set; } = [];

    /// <summary>Loads everything and calls the marked methods.</summary>
    public IEnumerator LoadAssemblyAsync()
    {
        var loaded = new List<Assembly>();
        yield return LoadInto(loaded);
        ExecuteCustomFunction(loaded);
    }

    /// <summary>
    /// Loads the images one by one. One that is missing or was not shipped with the program is refused, and the program can't start.
    /// </summary>
    public IEnumerator LoadInto(List<Assembly> loaded)
    {
        aotDllBytes = new TextAsset?[aotAssemblies.Count];
        for (var i = 0; i < aotDllBytes.Length; i++)
        {
            var metadata = aotAssemblies[i].Load<TextAsset>();
            metadata.WaitForCompletion();
            aotDllBytes[i] = metadata.Result;
        }
        foreach (var reference in assemblies)
        {
            var request = reference.Load<TextAsset>();
            yield return request;
            if (request.Result is { } image)
                TakeIn(image, loaded);
            else
                StartFailure.Report($"程序文件 {reference.Guid} 无法加载，请重新安装游戏。", request.Exception);
            // The program runs from a file of its own, and its image takes some megabytes.
            reference.Release();
        }
    }

    /// <summary>Calls the marked static methods of all types. One that throws ends the start.</summary>
    public static void ExecuteCustomFunction(List<Assembly> assemblies)
    {
        const BindingFlags Declared = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var marked =
            from assembly in assemblies
            from type in assembly.GetTypes()
            from method in type.GetMethods(Declared)
            let mark = method.GetCustomAttribute<InitializeOnAssemblyLoadAttribute>()
            where mark != null
            orderby mark.priority
            select method;
        foreach (var method in marked.ToList())
            method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, null, null);
    }

    private static void TakeIn(TextAsset image, List<Assembly> loaded)
    {
        try
        {
            if (!HotUpdate.IsRecorded(image.Bytes))
            {
                StartFailure.Report($"程序文件 {image.Name} 与安装时不一致，已拒绝运行。请重新安装游戏。");
                return;
            }
            var assembly = HotUpdate.Load(image.Bytes);
            ContentAssembly.Register(assembly);
            loaded.Add(assembly);
        }
        catch (Exception exception)
        {
            StartFailure.Report($"程序文件 {image.Name} 无法加载，请重新安装游戏。", exception);
        }
    }

    protected override void OnDestroyed()
    {
        foreach (var reference in assemblies.Concat(aotAssemblies))
            reference.Release();
    }
}
