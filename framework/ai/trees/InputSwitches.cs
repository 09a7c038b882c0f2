using Engine.Canvas;
using Engine.Input;

namespace Framework.Ai;

/// <summary>Switches the player's touches on the interface on or off.</summary>
public abstract class EnableDisableInput : MonoBehaviorNode
{
    public abstract bool InputEnabled { get; }

    public override TaskReturn OnUpdate()
    {
        UiEventSystem.Enabled = InputEnabled;
        return TaskReturn.Success;
    }
}

public class EnabledInput : EnableDisableInput
{
    public override bool InputEnabled => true;
}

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

public class EnabledMultiTouch : EnableDisableMultiTouch
{
    public override bool MultiTouchEnabled => true;
}

public class DisabledMultiTouch : EnableDisableMultiTouch
{
    public override bool MultiTouchEnabled => false;
}
