using Engine.Maths;

namespace Framework.Actions;

public abstract class AbstractAction : IAction
{
    public float m_Time;
    public bool m_Enabled = true;

    public float Time { get => m_Time; set => m_Time = value; }
    public virtual bool Enabled { get => m_Enabled; set => m_Enabled = value; }

    public abstract IActionRuntime? Runtime();
}

public abstract class InstantAction : AbstractAction, IActionInstant;

/// <summary>An action that lasts.</summary>
public abstract class PersistenceAction : AbstractAction, IActionPersistence
{
    public float m_Duration = 0.5f;

    public virtual float Duration { get => m_Duration; set => m_Duration = value; }
}

/// <summary>An action that follows an easing curve while it lasts.</summary>
public abstract class EaseAction : PersistenceAction, IActionEase
{
    public TimeEase m_Ease;

    public virtual TimeEase Ease { get => m_Ease; set => m_Ease = value; }
}

/// <summary>An action that makes its track wait for a condition.</summary>
public abstract class WaitingAction : AbstractAction, IActionWaiting
{
    public WaitingAffectType m_AffectType;
    public WaitingContinueType m_ContinueType;
    public WaitingAbortAction m_AbortAction;
    public float m_Timeout;

    public virtual WaitingAffectType AffectType => m_AffectType;
    public virtual WaitingContinueType ContinueType => m_ContinueType;
    public virtual float Timeout => m_Timeout;
    public virtual WaitingAbortAction AbortAction => m_AbortAction;
}
