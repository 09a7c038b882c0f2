using Engine.Machine;

namespace Framework.Base;

/// <summary>Ticks everything that is started. The application calls it once a frame, once a late frame and once a fixed step.</summary>
public static class DriverHelper
{
    private static readonly UpdateDriver updates = new();
    private static readonly LateUpdateDriver lates = new();
    private static readonly FixedUpdateDriver fixeds = new();
    private static readonly HashSet<object> _set = new(ReferenceEqualityComparer.Instance);

    /// <summary>Game time of this frame, in seconds.</summary>
    public static float time { get; private set; }

    /// <summary>Length of the last frame, in seconds.</summary>
    public static float delta { get; private set; }

    /// <summary>Registers an object, once, with every driver whose tick it has.</summary>
    public static void Register(object ele)
    {
        if (!_set.Add(ele))
            return;
        updates.Register(ele as IUpdate);
        lates.Register(ele as ILateUpdate);
        fixeds.Register(ele as IFixedUpdate);
    }

    public static void UnRegister(object ele)
    {
        if (!_set.Remove(ele))
            return;
        updates.UnRegister(ele as IUpdate);
        lates.UnRegister(ele as ILateUpdate);
        fixeds.UnRegister(ele as IFixedUpdate);
    }

    public static void Update()
    {
        time = GameTime.Time;
        delta = GameTime.Delta;
        AsyncMonitor.Update();
        updates.Update();
    }

    public static void LateUpdate() => lates.Update();

    public static void FixedUpdate() => fixeds.Update();
}
