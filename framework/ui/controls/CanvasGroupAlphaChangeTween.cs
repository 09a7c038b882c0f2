using System.Collections;
using Engine.Canvas;
using Engine.Machine;
using Engine.Objects;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Lets its object appear after a while, rise, and fade away slowly until it switches itself off.</summary>
public class CanvasGroupAlphaChangeTween : UiRunnableComponent
{
    /// <summary>The opacity below which the object counts as invisible.</summary>
    private const float LeastAlpha = 0.1f;

    private const float SecondsBeforeFading = 1;

    /// <summary>The part of the remaining opacity that fades in a second.</summary>
    public float AlphaSpeed = 0.1f;

    /// <summary>Units a second.</summary>
    public float MoveSpeed = 2;

    [NonSerialized]
    private float2 m_InitPos = new(float.NaN);

    [NonSerialized]
    private Coroutine? _move, _fade;

    [NonSerialized]
    private bool m_IsPlay;

    [NonSerialized]
    private int m_Delay;

    private CanvasGroup? Group => GetComponent<CanvasGroup>();

    /// <summary>The delay is in seconds.</summary>
    public void Play(int delay)
    {
        GameObject.SetActive(true);
        Begin();
        SetAlpha(1);
        m_IsPlay = true;
        m_Delay = delay;
    }

    protected override void OnFrame()
    {
        if (!m_IsPlay)
            return;
        m_IsPlay = false;
        Begin();
        StopRoutines();
        _move = StartCoroutine(Move());
        _fade = StartCoroutine(Fade());
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        StopRoutines();
    }

    /// <summary>Starts from the place where the object stood at its first play.</summary>
    private void Begin()
    {
        if (float.IsNaN(m_InitPos.X))
            m_InitPos = RectTransform.AnchoredPosition;
        RectTransform.AnchoredPosition = m_InitPos;
    }

    private void StopRoutines()
    {
        Stop(_move);
        Stop(_fade);
    }

    private void Stop(Coroutine? routine)
    {
        if (routine != null)
            StopCoroutine(routine);
    }

    private IEnumerator Move()
    {
        SetAlpha(0);
        if (m_Delay > 0)
            yield return new WaitForSeconds(m_Delay);
        SetAlpha(1);
        while (Group?.Alpha > LeastAlpha)
        {
            RectTransform.AnchoredPosition += new float2(0, MoveSpeed * GameTime.Delta);
            yield return null;
        }
    }

    private IEnumerator Fade()
    {
        yield return new WaitForSeconds(m_Delay + SecondsBeforeFading);
        SetAlpha(1);
        while (Group?.Alpha > LeastAlpha)
        {
            SetAlpha(Group.Alpha * (1 - Math.Clamp(GameTime.Delta * AlphaSpeed, 0, 1)));
            yield return null;
        }
        SetAlpha(0);
        GameObject.SetActive(false);
    }

    private void SetAlpha(float alpha)
    {
        if (Group is { } group)
            group.Alpha = alpha;
    }
}
