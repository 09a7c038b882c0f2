/*
 * Behaviour tree tasks that write one of two global input settings and succeed in the same update.
 * Each abstract base does the write, while its concrete tasks supply only the constant. The
 * setting belongs to the interface or touch system rather than to the tree, so it outlasts the
 * task and stays until something writes it again.
 */
using Engine.Canvas;
using Engine.Input;
using Framework.Base;

namespace Framework.Ai;

/// <summary>Switches the player's touches on the interface on or off.</summary>
public abstract class EnableDisableInput : MonoBehaviorNode
{
    public abstract bool InputEnabled { get; }

    /// <summary>
    /// Overriding OnUpdate instead of OnNodeUpdate bypasses RequireContext, so the task also runs
    /// in trees whose context variables are not set.
    /// </summary>
    public override TaskReturn OnUpdate()
    {
        UiEventSystem.Enabled = InputEnabled;
        return TaskReturn.Success;
    }
}

[ClassDescription("新手引导——UI", "启用输入", "")]
public class EnabledInput : EnableDisableInput
{
    public override bool InputEnabled => true;
}

[ClassDescription("新手引导——UI", "禁用输入", "")]
public class DisabledInput : EnableDisableInput
{
    public override bool InputEnabled => false;
}

/// <summary>Allows several touches at once, or only the first one.</summary>
public abstract class EnableDisableMultiTouch : MonoBehaviorNode
{
    public abstract bool MultiTouchEnabled { get; }

    public override TaskReturn OnUpdate()
    {
        Touches.MultiTouchEnabled = MultiTouchEnabled;
        return TaskReturn.Success;
    }
}

[ClassDescription("新手引导——UI", "启用多指输入", "")]
public class EnabledMultiTouch : EnableDisableMultiTouch
{
    public override bool MultiTouchEnabled => true;
}

[ClassDescription("新手引导——UI", "禁用多指输入", "")]
public class DisabledMultiTouch : EnableDisableMultiTouch
{
    public override bool MultiTouchEnabled => false;
}
