using Engine.Objects;

namespace Engine.Canvas;

/// <summary>A part of the interface: a control, or something that works for one.</summary>
public abstract class UiBehaviour : Behaviour
{
    /// <summary>The object's area. An object without one gets it when it is first asked for.</summary>
    public RectTransform RectTransform => Transform as RectTransform ?? GameObject.AddComponent<RectTransform>();

    private protected override void MarkTree()
    {
        // The object may have no area yet.
        RectTransform.MarkTree();
        if (!IsLive && !GameObject.IsActiveInHierarchy)
            UiEventSystem.LetGo(GameObject);
    }
}

/// <summary>An empty element that groups others, so that they can be shown, moved and measured together.</summary>
public sealed class Area : UiBehaviour;
