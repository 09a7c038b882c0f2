using System.Collections;
using System.Reflection;
using Engine.Content;
using Engine.Machine;
using Engine.Objects;

namespace Framework.App;

/// <summary>The first of all code that runs: it stands in the first scene, loads the game's assemblies and starts them.</summary>
public class HotfixLoader : Behaviour
{
    public HotfixAssembliesData hotfixAssembliesData = null!;

    protected override void OnCreated()
    {
        ConsoleLog.Message("Awake");
        StartCoroutine(LoadDll());
    }

    public IEnumerator LoadDll()
    {
        var loaded = new List<Assembly>();
        yield return hotfixAssembliesData.LoadInto(loaded);
        AssetCatalog.Current.LoadContentCatalog(AssetCatalog.RuntimePath + "/catalog.json");
        try
        {
            HotfixAssembliesData.ExecuteCustomFunction(loaded);
        }
        catch (Exception exception)
        {
            StartFailure.Report("游戏无法启动，请重新安装。", exception);
        }
    }
}
