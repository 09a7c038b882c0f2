using Engine.Content;
using Framework.Actions;

namespace Framework.Ui;

public enum AutoPlayMode { None, OnEnable }

/// <summary>What a tween tells its listener. OnPause and OnResume are kept for stored numbers.</summary>
public enum UiTweenCallbackEvent { OnPlay, OnPause, OnResume, OnReachLoopPoint, OnStop }

public enum TweenSpace { Local, World }

public enum TweenPositionSpace { Local, World, Screen }

/// <summary>What an authored value is.</summary>
public enum PropertyValueType
{
    Absolute,
    /// <summary>A value that is added to the target's own at the beginning of the step.</summary>
    Relative,
    /// <summary>A value that is added to that of another object, named by its unique key. It works for positions only.</summary>
    Reference,
}

/// <summary>The places in the input of a tween. A tween fills in only its targets and their number.</summary>
public enum UiTweenInputDefine { Scene, LoadCall, FinishedCall, LoadCall2, FinishedCall2, CommonCall, CommonCall2, TargetNum, Targets }

/// <summary>Hears what has finished: the tween's context, or the animation.</summary>
public delegate void FinishedCallback(object? finished);

public delegate void UiTweenCallback(UiTweenContext tween, UiTweenCallbackEvent happened);

/// <summary>An authored movement. Its tracks are sequences of steps, each for one target.</summary>
public class UiTween : CommonAction;

public class UiTweenAsset : CommonActionAsset<UiTween>;

public class UiTweenAssetReference(string guid = "") : AssetReference<UiTweenAsset>(guid);

/// <summary>Steps for one target, one after another.</summary>
public class UiTweenActionSequence : ActionSequence
{
    public int TargetIndex;

    public override IActionRuntime Runtime() => new UiTweenActionSequenceRuntime(this);
}

public abstract class UiTweenInstant : InstantAction;

public abstract class UiTweenInterval : EaseAction;

/// <summary>Leads a value of the target from one to another.</summary>
public abstract class UiTweenInterval<T> : UiTweenInterval
{
    public PropertyValueType fromRelative;
    public T fromValue = default!;
    public PropertyValueType toRelative;
    public T toValue = default!;
}

/// <summary>Leads a value of the target from one to another, each in a space of its own.</summary>
public abstract class UiTweenSpaceInterval : UiTweenInterval<float3>
{
    public TweenSpace fromSpace;
    public TweenSpace toSpace;
}

/// <summary>Leads a value of the target over numbers that don't depend on the target.</summary>
public abstract class UiTweenByInterval<T> : UiTweenInterval
{
    public T from = default!;
    public T to = default!;
}

public class UiTweenActive : UiTweenInstant
{
    public bool Active;

    public override IActionRuntime Runtime() => new UiTweenActiveRuntime(this);
}

public class UiTweenAlpha : UiTweenInterval<float>
{
    public override IActionRuntime Runtime() => new UiTweenAlphaRuntime(this);
}

public class UiTweenColor : UiTweenInterval<float4>
{
    public override IActionRuntime Runtime() => new UiTweenColorRuntime(this);
}

public class UiTweenAlphaBy : UiTweenByInterval<float>
{
    public override IActionRuntime Runtime() => new UiTweenAlphaByRuntime(this);
}

/// <summary>Moves the target from one distance from where it stands to another.</summary>
public class UiTweenMoveBy : UiTweenInterval
{
    public float3 BeginOffset;
    public float3 EndOffset;

    public override IActionRuntime Runtime() => new UiTweenMoveByRuntime(this);
}

public class UiTweenPosition : UiTweenInterval
{
    public TweenPositionSpace fromSpace;
    public PropertyValueType fromRelative;
    public float3 fromValue;

    /// <summary>The unique key of the object that the value refers to.</summary>
    public string fromRef = "";

    public TweenPositionSpace toSpace;
    public PropertyValueType toRelative;
    public float3 toValue;
    public string toRef = "";

    public override IActionRuntime Runtime() => new UiTweenPositionRuntime(this);
}

/// <summary>Turns the target between two angles in degrees.</summary>
public class UiTweenRotation : UiTweenSpaceInterval
{
    public override IActionRuntime Runtime() => new UiTweenRotationRuntime(this);
}

public class UiTweenRotateBy : UiTweenByInterval<float3>
{
    public override IActionRuntime Runtime() => new UiTweenRotateByRuntime(this);
}

public class UiTweenScale : UiTweenSpaceInterval
{
    public override IActionRuntime Runtime() => new UiTweenScaleRuntime(this);
}

public class UiTweenScaleBy : UiTweenByInterval<float3>
{
    public override IActionRuntime Runtime() => new UiTweenScaleByRuntime(this);
}
