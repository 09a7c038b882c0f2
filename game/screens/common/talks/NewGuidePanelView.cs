/*
 * Holds the mask that points at a target while the player follows a guide. OnStart hands the mask
 * its description and stops multi-touch and camera changes, and OnEnd allows both again.
 */
using Engine.Input;
using Framework.Base;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Points at what the player may touch next. Meanwhile the view of the world keeps still.</summary>
public class NewGuidePanelView : NewGuidePanelViewBase
{
    private UiNoviceComponent _mask = null!;

    public override object MakeExample(RunnableNode context) => new UiNoviceMaskInfo
    {
        Notice = "把铆弩塔拖到路边。",
        From = new() { SizeOffset = new(160), PosOffset = new(-300, -120) },
        Flags = UiNoviceMaskFlags.NormalWithFollow,
        NoticeSize = new(400, 80),
    };

    public override void OnStart()
    {
        base.OnStart();
        _mask = m_Notice.Transform!.GetComponent<UiNoviceComponent>()!;
        // Throws on a wrong parameter before Keep has switched anything off.
        _mask.Info = Parameter as UiNoviceMaskInfo ?? throw new Exception("The guide points at nothing.");
        Keep(still: true);
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.GuideShown, 1);
    }

    public override void OnEnd()
    {
        Keep(still: false);
        // Only the last touch in the list counts, and only if it has just begun on the target. It
        // is checked while the mask still has its Info.
        if (Touches.All is [.., { Phase: TouchPhase.Began } touch] && _mask.PointsAt(touch.Position))
            AudioManager.Instance?.PlayUIByEvent(SoundEvents.GuideFollowed, 1);
        // The next opening begins anew, also with the same words.
        _mask.Info = null;
        base.OnEnd();
    }

    protected override void OnAnyContinueClick()
    {
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.GuideFollowed, 1);
        Handle!.Close();
    }

    /// <summary>
    /// Both switches lie outside this screen, so each call with true needs one with false. Without
    /// a camera manager only multi-touch is switched.
    /// </summary>
    private static void Keep(bool still)
    {
        Touches.MultiTouchEnabled = !still;
        if (CameraManager.Instance is { } camera)
            camera.AllowChange = !still;
    }
}
