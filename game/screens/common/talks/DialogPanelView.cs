/*
 * Shows a talk between two speakers with a model, a picture and a name on either side.
 * Conversation picks the lines and calls back into Show for each, while a tap on the mask only
 * reaches its Advance. When no line follows, the callback given to it closes the screen, and OnEnd
 * then releases what OnStart set up.
 */
using Engine.Canvas;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>
/// Two people talk, and are seen doing so. The screen is opened with what is lit meanwhile, the first line, and how far up the box is.
/// </summary>
public class DialogPanelView : DialogPanelViewBase
{
    private Conversation _talk = null!;
    private Speaker _left = null!;
    private Speaker _right = null!;

    public override object MakeExample(RunnableNode context)
    {
        var line = context.Require<TalkDBModelGen>().GetData(101)!;
        return new object[] { new UiNoviceMaskInfo { Flags = UiNoviceMaskFlags.ShowMask }, line, 0f };
    }

    public override void OnStart()
    {
        base.OnStart();
        // Matches only an array of exactly these three types in this order; an int as the offset
        // is refused too.
        if (Parameter as object[] is not [UiNoviceMaskInfo mask, TalkEntityGen line, float offset])
            throw new Exception("Nobody says anything.");
        m_Novice.Transform!.GetComponent<UiNoviceComponent>()!.Info = mask;
        m_Container.Transform!.LocalPosition = new(0, offset, 0);
        m_LeftNpcIcon.IsSetNativeSize = m_RightNpcIcon.IsSetNativeSize = true;
        _left = new(m_LeftNpcAsset, m_LeftNpcIcon, m_LeftNpcNameBg);
        _right = new(m_RightNpcAsset, m_RightNpcIcon, m_RightNpcNameBg);
        _talk = new(Context, Show, isReady => m_Next.Active = isReady, () => Handle!.Close());
        // Comes last, since it calls Show at once, which needs both speakers.
        _talk.Begin(line);
    }

    public override void OnEnd()
    {
        // The waiting and the voice run on RoutineManager, so they have to be stopped before the
        // screen is taken apart.
        _talk.Stop();
        _left.Leave();
        _right.Leave();
        m_Novice.Transform!.GetComponent<UiNoviceComponent>()!.Info = null;
        base.OnEnd();
    }

    protected override void OnMaskClick() => _talk.Advance();

    private void Show(TalkEntityGen line)
    {
        // A single line hides the listener's plate: with IsSingle and IsLeft both true, left is
        // shown and right hidden.
        m_LeftNpcNameBg.Active = !line.IsSingle || line.IsLeft;
        m_RightNpcNameBg.Active = !line.IsSingle || !line.IsLeft;
        m_LeftNpcName.Text = line.LeftSpeakerName;
        m_RightNpcName.Text = line.RightSpeakerName;
        m_Words.Transform!.GetComponent<LinearLayout>()!.ChildAlignment = line.IsLeft ? TextAnchor.UpperLeft : TextAnchor.UpperRight;
        m_TalkText.Text = line.TalkText;
        m_LeftNpcIcon.Asset = line.LeftHeadIcon.AssetGuid();
        m_RightNpcIcon.Asset = line.RightHeadIcon.AssetGuid();
        // Exactly one side gets true as the last argument. A model whose asset stays the same is
        // kept, and only its trigger and colours are set again.
        _left.Show(
            line.LeftSpeakerModelAsset, line.LeftSpeakerModelScale, line.LeftSpeakerModelAnimator, line.LeftSpeakIsKnow, line.IsLeft);
        _right.Show(
            line.RightSpeakerModelAsset, line.RightSpeakerModelScale, line.RightSpeakerModelAnimator, line.RightSpeakIsKnow, !line.IsLeft);
    }
}
