/*
 * Shows one notice in one of two boxes, then closes itself. OnStart takes a CommonTipObject, asks
 * CommonTipManger whether its type counts as a success, then fills and animates the matching box.
 * The last tween of the sequence closes the panel; OnEnd stops the sequence if the panel ends
 * earlier, as when a newer notice replaces it.
 */
using Engine.Canvas;
using Engine.Motion;
using Framework.Base;
using Framework.Services;
using Game.Data;

namespace Game.Screens;

/// <summary>A short notice, which rises, stays for two seconds and fades.</summary>
public class CombatTipInfoPanelView : CombatTipInfoPanelViewBase
{
    private static readonly float3 Start = new(0, -50, 0);
    private const float StartScale = 0.5f;
    private const float Risen = 75;
    private const float End = 100;

    // The times are in seconds.
    private const float RiseTime = 0.3f;
    private const float StayTime = 2.2f;
    private const float FadeTime = 0.3f;

    private TweenSequence? _sequence;

    public override object MakeExample(RunnableNode context) => new CommonTipObject(CommonTipObject.ReadyText, ["资源不足"]);

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not CommonTipObject tip)
        {
            Handle!.Close();
            throw new Exception("通用提示参数传入错误");
        }
        var isSuccess = Context.Require<CommonTipManger>().IsSuccess(tip.Type);
        m_Bg.Active = !isSuccess;
        m_Success.Active = isSuccess;
        m_Tip.Text = m_SuccessText.Text = TextOf(tip);
        // Whoever refuses may have played the sound already.
        if (!isSuccess && AudioManager.Instance is { } audio && !audio.IsPlaying(SoundEvents.Refused))
            audio.PlayUIByEvent(SoundEvents.Refused, 1);

        var box = (isSuccess ? m_Success : m_Bg).Transform!;
        var group = box.GetComponent<CanvasGroup>() ?? box.GameObject.AddComponent<CanvasGroup>();
        // The tweens name only their targets, so position, scale and opacity must get their
        // starting values first.
        box.LocalPosition = Start;
        box.LocalScale = new(StartScale);
        group.Alpha = 0;
        // The inserted tweens run together until 0.3 s. The drift from 75 to 100 then lasts until
        // 2.5 s, and the fade until 2.8 s, when the panel closes.
        _sequence = new TweenSequence()
            .Insert(0, box.TweenLocalY(Risen, RiseTime))
            .Insert(0, box.TweenScale(1, RiseTime))
            .Insert(0, group.TweenOpacity(1, RiseTime))
            .Append(box.TweenLocalY(End, StayTime))
            .Append(group.TweenOpacity(0, FadeTime).OnComplete(() => Handle!.Close()));
    }

    public override void OnEnd()
    {
        base.OnEnd();
        _sequence?.Kill();
        _sequence = null;
    }

    private string TextOf(CommonTipObject tip)
    {
        // For this type the first object is the finished text, so it must be there.
        if (tip.Type == CommonTipObject.ReadyText)
            return tip.Objects![0].ToString()!;
        var text = Context.Require<CommonTipManger>().Get(tip.Type);
        // Without objects the text bypasses string.Format, so braces in it stay as they are.
        return tip.Objects == null ? text : string.Format(text, tip.Objects);
    }
}
