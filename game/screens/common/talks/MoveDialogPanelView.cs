using Engine.Maths;
using Framework.Base;

namespace Game.Screens;

/// <summary>Says something beside a place of the world. The screen is opened with the place and the words.</summary>
public class MoveDialogPanelView : MoveDialogPanelViewBase
{
    // How far the arrow's picture reaches into the edges of the box.
    private const float ArrowBelow = -9.5f, ArrowAbove = 12.5f;

    public override object MakeExample(RunnableNode context) => new object[] { float3.Zero, "城里的石头，我都认得。" };

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter as object[] is not [float3 place, string words, ..])
            throw new Exception("Error Parameter to MoveDialogPanelView");
        m_GuideText.Text = words;
        SetPos(place);
    }

    /// <summary>Moves the box to another place: above it, or below where there is no room.</summary>
    public void SetPos(float3 place)
    {
        var room = m_TextContainer.Transform!;
        var box = m_GuideTextBg.Transform!;
        var arrow = m_GuideBgArrow.Transform!;
        var point = ScenePoint.ToLocal(place, room);
        var isBelow = point.Y > m_ClickLimit.Transform!.Rect.Max.Y - arrow.Rect.Height - box.Rect.Height;
        var distance = (box.Rect.Height + arrow.Rect.Height) / 2;
        box.AnchorMin = box.AnchorMax = new(0.5f);
        box.LocalPosition = new(point.X, point.Y + (isBelow ? -distance : distance), 0);
        arrow.AnchorMin = arrow.AnchorMax = new(0.5f, isBelow ? 1 : 0);
        arrow.LocalRotation = Mathematics.FromEuler(new(0, 0, isBelow ? 180 : 0));
        arrow.AnchoredPosition = new(0, isBelow ? ArrowAbove : ArrowBelow);
    }

    protected override void OnClickLimitClick() => Handle!.Close();
}
