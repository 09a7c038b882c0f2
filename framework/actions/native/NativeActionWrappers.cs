using Engine.Content;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>The signature by which tracks, containers and trees call a compiled action.</summary>
public unsafe delegate NativeActionNodeReturn NativeActionInvoke(
    NativeAction* action, NativeTrackRuntime* track, NativeActionEx* context, NativeActionUpdateIntent intent);

/// <summary>An authored action that is compiled into slots.</summary>
public unsafe interface INativeActionWrapper : IAction
{
    /// <summary>Writes the action, beginning at a free slot. Its header holds the number of slots that it takes.</summary>
    void CreateNative(NativeAction* action, NativeActionCreateEssential essential);
}

/// <summary>The actions in a container.</summary>
public class NativeActionList : PolySerializedList<INativeActionWrapper>, IAssetCollector
{
    public void CollectAssets(List<AssetReference> assets)
    {
        foreach (var action in this)
            (action as IAssetCollector)?.CollectAssets(assets);
    }
}

/// <summary>The world for which an action is compiled, and the free room.</summary>
/// <param name="tick">The tick rate of the world.</param>
/// <param name="runtimeType">The type of the world.</param>
/// <param name="end">The slot behind the last free one.</param>
public readonly unsafe struct NativeActionCreateEssential(CombatTick tick, CombatRuntimeType runtimeType, NativeAction* end)
{
    public readonly CombatTick Tick = tick;
    public readonly CombatRuntimeType RuntimeType = runtimeType;
    private readonly NativeAction* _end = end;

    /// <summary>Throws if there is too little room. To be called before anything is written.</summary>
    public void CheckRoom(NativeAction* action, int slots)
    {
        if (slots > _end - action)
            throw new InvalidOperationException($"An action and those inside it can't take more than {byte.MaxValue} slots.");
    }
}

/// <summary>An action that is done in one call.</summary>
public abstract unsafe class NativeInstantWrapper : InstantAction, INativeActionWrapper
{
    public override IActionRuntime? Runtime() => null;

    public abstract void CreateNative(NativeAction* action, NativeActionCreateEssential essential);
}

/// <inheritdoc/>
/// <remarks>
/// To write another action: its body with its <see cref="INativeAction.Execute"/>, and a partial class of this kind with the authored
/// fields, in one file of <c>library/</c>.
/// </remarks>
public abstract unsafe class NativeInstantWrapper<T> : NativeInstantWrapper where T : unmanaged, INativeAction
{
    /// <summary>The slots that the action takes.</summary>
    public virtual int NativeCount => NativeAction.Need(sizeof(T), NativeAction.SIZE);

    public override void CreateNative(NativeAction* action, NativeActionCreateEssential essential)
    {
        essential.CheckRoom(action, NativeCount);
        SetNativeData(ref *action->Body<T>(), essential);
        NativeActionEntry<T>.WriteHeader(action, NativeCount, this, 0, essential.Tick);
        SetOptions(ref action->Header);
    }

    /// <summary>Copies the authored fields into the body. The build writes it for partial classes (<c>tools/actions</c>).</summary>
    protected abstract void SetNativeData(ref T data, in NativeActionCreateEssential essential);

    protected virtual void SetOptions(ref NativeActionHeader data) { }
}

/// <summary>An action that lasts.</summary>
public abstract unsafe class NativeIntervalWrapper : PersistenceAction, INativeActionWrapper
{
    public override IActionRuntime? Runtime() => null;

    public abstract void CreateNative(NativeAction* action, NativeActionCreateEssential essential);
}

/// <inheritdoc/>
public abstract unsafe class NativeIntervalWrapper<T> : NativeIntervalWrapper where T : unmanaged, INativeAction
{
    protected virtual int NativeCount => NativeAction.Need(sizeof(T), NativeAction.SIZE);

    public override void CreateNative(NativeAction* action, NativeActionCreateEssential essential)
    {
        essential.CheckRoom(action, NativeCount);
        var data = default(T);
        SetNativeData(ref data, essential);
        action->Write(data);
        NativeActionEntry<T>.WriteHeader(action, NativeCount, this, m_Duration, essential.Tick);
        SetOptions(ref action->Header);
    }

    /// <inheritdoc cref="NativeInstantWrapper{T}.SetNativeData"/>
    protected abstract void SetNativeData(ref T data, in NativeActionCreateEssential essential);

    protected virtual void SetOptions(ref NativeActionHeader data) => data.Options = NativeActionOptions.PersistentAction;
}

/// <summary>What happens if a condition isn't met.</summary>
public enum SkillConditionOptions
{
    /// <summary>The track fails.</summary>
    Once,
    /// <summary>The track waits until the condition is met.</summary>
    WaitingLocally,
    /// <summary>The whole routine waits.</summary>
    WaitingGlobally,
}

/// <summary>A condition that its track can wait for.</summary>
public abstract class SkillNativeConditionWrapper<T> : NativeInstantWrapper<T> where T : unmanaged, INativeAction
{
    public SkillConditionOptions options;

    protected override void SetOptions(ref NativeActionHeader data) => data.Waiting = (NativeActionWaiting)options;
}
