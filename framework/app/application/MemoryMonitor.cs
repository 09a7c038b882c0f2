using Engine.Machine;
using Framework.Base;

namespace Framework.App;

[ConfigurableComponent("App", "内存监控", ConfigurableComponentUsage.App, "")]
public class MemoryMonitorWrapper : ConfigurableComponentWrapper<MemoryMonitor>;

/// <summary>Frees what can be spared when the machine's memory runs low.</summary>
public class MemoryMonitor : ConfigurableComponent<MemoryMonitorWrapper>
{
    public override void OnStart()
    {
        base.OnStart();
        Device.LowMemory += OnLowMemory;
    }

    public override void OnEnd()
    {
        base.OnEnd();
        Device.LowMemory -= OnLowMemory;
    }

    /// <summary>The catalog keeps nothing that nobody holds, so what the pools let go is free at once.</summary>
    public static void ClearMemory()
    {
        ReleaseRegestry.Instance.Release();
        GC.Collect();
    }

    private static void OnLowMemory()
    {
        Log.Error("Low Memory!!!");
        ClearMemory();
    }
}
