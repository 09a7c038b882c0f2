using System.Collections;
using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The progress of a change of scenes, as it is broadcast on the channel "CombatLoading".</summary>
public enum CombatLoadingState { Prepare, Loading, Finish }

public static class CombatLoading
{
    /// <summary>The seconds for which the loading screen stays open after the new scene is ready.</summary>
    public static readonly float CloseTime = 0.2f;

    /// <summary>How many scenes have become ready.</summary>
    public static int Finished { get; private set; }

    /// <summary>Tells the loading screen that the new scene is ready. The main screen of the scene calls it.</summary>
    public static void Finish()
    {
        Finished++;
        UIEventSystemExtend.Broadcast(nameof(CombatLoading), CombatLoadingState.Finish);
    }
}

/// <summary>
/// The screen that covers a change of scenes. The progress of the change is unknown, so the bar advances with time. The screen closes when
/// the new scene says that it is ready.
/// </summary>
public class CombatLoadingView : CombatLoadingViewBase, IUpdate, IVMRefresh
{
    private const float CreepEnd = 0.9f;
    private const float MostBeforeEnd = 0.95f;
    private const float DotSeconds = 0.3f;
    private const float LongFrame = 0.06f, LongestWait = 2;
    private const string Loading = "loading.";
    private const int FirstChapter = 101;

    private float _scale;
    private bool isClose;
    private float loadingTimer;
    private int loadingCount = 2;
    private Coroutine? _closing;

    /// <summary>The number of scenes that were ready when this screen was opened. It may take longer to load than the next one.</summary>
    private int _finishedBefore;

    /// <summary>Differs from every value that the screen is opened with, so that each opening is noticed.</summary>
    public override object? Parameter { get => this; set => _finishedBefore = CombatLoading.Finished; }

    public override void OnStart()
    {
        base.OnStart();
        UIEventSystemExtend.AddListener<CombatLoadingState>(nameof(CombatLoading), CloseView);
        Begin();
        if (CombatLoading.Finished != _finishedBefore)
            CloseView(CombatLoadingState.Finish);
    }

    /// <summary>Starts again if another change of scenes begins while the screen is about to close.</summary>
    public void Refresh()
    {
        if (isClose)
            Begin();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        RoutineManager.Stop(ref _closing);
        UIEventSystemExtend.RemoveListener<CombatLoadingState>(nameof(CombatLoading), CloseView);
    }

    public void Update()
    {
        if (_scale < CreepEnd && !isClose)
        {
            _scale += DriverHelper.delta / 3;
            SetProcess(_scale, true);
        }
        if (loadingTimer < DotSeconds)
        {
            loadingTimer += DriverHelper.delta;
            return;
        }
        loadingCount = (loadingCount + 1) % 3;
        loadingTimer = 0;
        m_LoadingText.Text = loadingCount == 0 ? Loading : m_LoadingText.Text + ".";
    }

    private void Begin()
    {
        RoutineManager.Stop(ref _closing);
        _scale = 0;
        isClose = false;
        SetProcess(0, true);
        var tips = new List<LoadingTipEntityGen>();
        Context.FindComponent<LoadingTipDBModelGen>(true)?.Select(null, null, tips);
        m_CombatTip.Text = tips.Count > 0 ? tips[SharedRandom.Next(tips.Count)].Content : "";
        m_Place.Asset = FindPlace()?.MiniMapHeightPicAssset.AssetGuid() ?? "";
    }

    /// <summary>The chapter in which the player is. Before he has logged in it is the first one.</summary>
    private ChapterSectionEntityGen? FindPlace()
    {
        var levels = SceneManager.Instance?.FocusScene?.FindComponent<LevelDataManger>(true);
        var chapter = levels?.CurrentLevel?.ChapterId ?? FirstChapter;
        return Context.FindComponent<ChapterSectionDBModelGen>(true)?.GetData(chapter);
    }

    private void SetProcess(float detail, bool limit)
    {
        if (limit)
            detail = Mathematics.Clamp(detail, 0, MostBeforeEnd);
        m_Process.Progress = detail;
        m_ProcessTip.Text = $"{(int)(detail * 100)}%";
    }

    private void CloseView(CombatLoadingState state)
    {
        if (state != CombatLoadingState.Finish || isClose)
            return;
        isClose = true;
        _scale = 1;
        SetProcess(1, false);
        _closing = RoutineManager.Instance.Start(StartClose());
    }

    private IEnumerator StartClose()
    {
        // The pictures and models of the last scene lie ready in pools. They go at the end of the frame, and their memory after that.
        ReleaseRegestry.Instance.Release();
        yield return null;
        Pipeline.ReleaseMemory();
        yield return new WaitForSeconds(CombatLoading.CloseTime);
        // Whatever is drawn for the first time may hold the picture up, and nobody has to see that.
        for (var waited = 0f; waited < LongestWait && GameTime.Delta > LongFrame; waited += GameTime.Delta)
            yield return null;
        Handle!.Close(fade: true);
    }
}
