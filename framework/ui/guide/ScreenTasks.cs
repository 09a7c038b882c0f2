using Framework.Ai;
using Framework.Base;

namespace Framework.Ui;

// What trees do with screens and with elements that have a key of their own.

public class ShowUI : MonoBehaviorNode
{
    public SharedString UIName = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        NoviceGuideBehaviorManager.SetInputEnabled(true);
        if (UIKey.GetKey(UIName.Value) is not { } key)
            return TaskReturn.Failure;
        // A popup that waits for its turn will come.
        return UIHelper.Show(call.SceneNode!, key) != null || key.Type == EnumUiType.Popup ? TaskReturn.Success : TaskReturn.Failure;
    }
}

/// <summary>Closes the first open screen of a name, wherever it is. That none is open is no failure.</summary>
public abstract class AbstractCloseUI : MonoBehaviorNode
{
    protected abstract UIKey? GetUIKey();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        if (GetUIKey() is not { } key)
            return TaskReturn.Failure;
        OpenScreens.Find(call.SceneNode!, key.Name)?.Close();
        return TaskReturn.Success;
    }
}

public class CloseUI : AbstractCloseUI
{
    public SharedString UIName = new();

    protected override UIKey? GetUIKey() => UIKey.GetKey(UIName.Value);
}

public class CloseGuideUI : AbstractCloseUI
{
    protected override UIKey? GetUIKey() => UIKey.GetKey(PointingTask.Panel);
}

/// <summary>Succeeds while a screen is closed, or open.</summary>
public class IsUINotOpen : MonoBehaviorNode
{
    public SharedString UIName = new();

    /// <summary>Whether it is to be open.</summary>
    public SharedBool Active = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        if (UIKey.GetKey(UIName.Value) is not { } key)
            return TaskReturn.Failure;
        // A page counts that lies under others, too.
        var isOpen = key.Type is EnumUiType.Newpage or EnumUiType.Subui
            ? OpenScreens.Find(call.SceneNode!, key.Name) != null
            : UIHelper.IsShow(call.SceneNode!, key);
        return isOpen == Active.Value ? TaskReturn.Success : TaskReturn.Failure;
    }
}

/// <summary>Shows or hides an element, and the first one inside it.</summary>
public class SetUniqueUIActive : MonoBehaviorNode
{
    public string UniqueUIKey = "";
    public bool Active = true;

    public override TaskReturn OnUpdate()
    {
        if (!UniqueObjectQuery.Instance.Get(UniqueUIKey, out var thing))
            return TaskReturn.Failure;
        thing.Transform.GameObject.SetActive(Active);
        if (thing.Transform.ChildCount > 0)
            thing.Transform.GetChild(0).GameObject.SetActive(Active);
        return TaskReturn.Success;
    }
}

/// <summary>Succeeds while an element is shown.</summary>
public class IsUniqueUIActive : MonoBehaviorNode
{
    public string UniqueUIKey = "";

    public static bool IsActive(string key) =>
        UniqueObjectQuery.Instance.Get(key, out var thing) && thing.Transform.GameObject.IsActiveInHierarchy;

    public override TaskReturn OnUpdate() => IsActive(UniqueUIKey) ? TaskReturn.Success : TaskReturn.Failure;
}

/// <summary>Finds open screens, also those inside others.</summary>
public static class OpenScreens
{
    public static UiNode? Find(RunnableNode scene, string name)
    {
        if (UIHelper.GetWindow(scene, global: false) is not { } window)
            return null;
        var open = new List<UiNode> { window };
        for (var i = 0; i < open.Count; i++)
        {
            if (i > 0 && open[i].Name == name)
                return open[i];
            open[i].GetComponents(open);
        }
        return null;
    }

    /// <summary>Whether no other screen is open over a page or inside it, or about to open. True also without the page.</summary>
    /// <param name="scene">The node from which the window is found.</param>
    /// <param name="page">The page.</param>
    /// <param name="harmless">Screens that don't count.</param>
    public static bool IsClear(RunnableNode scene, UIKey page, params ReadOnlySpan<UIKey> harmless)
    {
        if (UIHelper.GetWindow(scene, global: false) is not { } window || !window.HasName(page.Name, out var node))
            return true;
        var open = new List<UiNode>();
        window.GetComponents(open);
        node.GetComponents(open);
        foreach (var screen in open)
        {
            if (screen != node && !harmless.Contains(UIKey.GetKey(screen.Name)!))
                return false;
        }
        return true;
    }
}
