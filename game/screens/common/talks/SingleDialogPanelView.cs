/*
 * Shows a talk as one bubble at a time, on the side of whoever speaks. Conversation leads through
 * the lines and calls Show for each; taps on either side go to the same Advance, and the end of
 * the talk closes the screen.
 */
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Two people talk in speech bubbles. The screen is opened with what is lit meanwhile, and the first line.</summary>
public class SingleDialogPanelView : SingleDialogPanelViewBase
{
    private Conversation _talk = null!;

    public override object MakeExample(RunnableNode context)
    {
        var line = context.Require<TalkDBModelGen>().GetData(201)!;
        return new object[] { new UiNoviceMaskInfo { Flags = UiNoviceMaskFlags.ShowMask }, line };
    }

    public override void OnStart()
    {
        base.OnStart();
        // Takes exactly two entries, so an array with a third one is refused.
        if (Parameter as object[] is not [UiNoviceMaskInfo mask, TalkEntityGen line])
            throw new Exception("Nobody says anything.");
        m_Notice.Transform!.GetComponent<UiNoviceComponent>()!.Info = mask;
        m_LeftNpcIcon.IsSetNativeSize = m_RightNpcIcon.IsSetNativeSize = true;
        // Both markers switch together, so the callback needn't know who speaks. With a NextDelay
        // of 3 they stay off for three seconds or until a tap ends the wait.
        _talk = new(Context, Show, isReady => m_LeftNext.Active = m_RightNext.Active = isReady, () => Handle!.Close());
        _talk.Begin(line);
    }

    public override void OnEnd()
    {
        // Otherwise a wait still running could switch the markers after closing.
        _talk.Stop();
        m_Notice.Transform!.GetComponent<UiNoviceComponent>()!.Info = null;
        base.OnEnd();
    }

    protected override void OnLeftMaskClick() => _talk.Advance();

    protected override void OnRightMaskClick() => _talk.Advance();

    private void Show(TalkEntityGen line)
    {
        m_LeftTalkBg.Active = line.IsLeft;
        m_RightTalkBg.Active = !line.IsLeft;
        // Only the speaking side is filled; the other keeps the values of its own last line.
        var (text, icon, name) = line.IsLeft
            ? (m_LeftTalkText, m_LeftNpcIcon, m_LeftNpcName)
            : (m_RightTalkText, m_RightNpcIcon, m_RightNpcName);
        text.Text = line.TalkText;
        icon.Asset = (line.IsLeft ? line.LeftHeadIcon : line.RightHeadIcon).AssetGuid();
        name.Text = line.IsLeft ? line.LeftSpeakerName : line.RightSpeakerName;
    }
}
