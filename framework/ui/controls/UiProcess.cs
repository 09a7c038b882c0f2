using Engine.Canvas;
using Engine.Objects;

namespace Orvek.UIControls;

/// <summary>A bar that grows with its progress.</summary>
public class UiProcess : UiBehaviour
{
    /// <summary>The widths at 0 and at 1.</summary>
    public float2 Limits;

    public float Process
    {
        get => Limits.Y == Limits.X ? 0 : (RectTransform.Rect.Width - Limits.X) / (Limits.Y - Limits.X);
        set => RectTransform.SetSize(0, Limits.X + (Limits.Y - Limits.X) * value);
    }
}

/// <summary>Shows a button as chosen: with other objects, another size and another place.</summary>
public class UIBtnSelectedEffect : UiBehaviour
{
    public GameObject? LableObj;
    public GameObject? SelectedObj;
    public float2 m_OrgPos;
    public float2 m_SlectedPos;
    public float3 m_OrgScale = new(1);
    public float3 m_SlectedScale = new(1);

    public void Selected(bool selected)
    {
        LableObj?.SetActive(selected);
        SelectedObj?.SetActive(selected);
        RectTransform.LocalScale = selected ? m_SlectedScale : m_OrgScale;
        RectTransform.AnchoredPosition = selected ? m_SlectedPos : m_OrgPos;
    }
}

/// <summary>The opacity of everything below its object, as one number.</summary>
public class UiAlpha : UiBehaviour
{
    /// <summary>The opacity; 0 without a group on the object, and then it can't be set.</summary>
    public float Alpha
    {
        get => GetComponent<CanvasGroup>()?.Alpha ?? 0;
        set
        {
            if (GetComponent<CanvasGroup>() is { } group)
                group.Alpha = value;
        }
    }
}
