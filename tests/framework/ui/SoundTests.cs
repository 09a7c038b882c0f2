/*
 * Checks which sounds the interface makes, by following two traces. Named audio events reach this
 * class, which registers itself with the audio manager and notes each name it is asked about,
 * while sounds given by asset name show up in the loads of the stage's catalog. Each longer path
 * is the same: provide a view written as text, show a screen in the focused scene, run frames,
 * click by position and compare the traces.
 */
using Engine.Content;
using Engine.Objects;
using Engine.Tests;
using Framework.App;
using Framework.Base;
using Framework.Services;
using Framework.Ui;

namespace Framework.Tests.Ui;

public sealed class SoundTests : IDisposable, IAudioInfoRegister
{
    /// <summary>What every button is heard by.</summary>
    private const string Click = "sound/ui_Button_Click_2";

    private readonly UiStage _stage = new();
    private readonly GameLooks _looks = new();
    private readonly List<string> _heard = [];
    /// <summary>
    /// Initializers run in order, so the stage and its clock exist before the audio object is made.
    /// </summary>
    private readonly AudioManager _audio = new GameObject("Audio").AddComponent<AudioManager>();

    public SoundTests()
    {
        ContentAssembly.Register(typeof(UiPanel).Assembly);
        _audio.SetAudioInfoRegister(this);
    }

    public void Dispose()
    {
        // The audio object goes before the stage, because the stage destroys the remaining root
        // objects itself.
        Lifetime.DestroyNow(_audio.GameObject);
        // Each has an object, which goes with the stage.
        Singleton<ClassPool<AudioInstance>>.Instance.Release();
        _stage.Dispose();
    }

    /// <summary>
    /// Notes the name on each query and answers with volume 1 and pitch 1, so no event is turned
    /// down.
    /// </summary>
    bool IAudioInfoRegister.GetAudioInfo(string eventName, out AudioInfo info)
    {
        _heard.Add(eventName);
        info = new(eventName, new() { Volume = 1, Pitch = 1 });
        return true;
    }

    [Fact]
    public void A_screen_file_names_its_sounds()
    {
        _stage.Catalog.Provide("Loud", () => _looks.Read("""
            <view>
              <UiAudioUseList>{ "AudioUseItems": [{ "AudioEvent": "click" }, { "AudioEvent": "hum", "StopOnEnd": true }] }</UiAudioUseList>
              <UiPlayAudioEvent trigger="OnShow, OnHide" audioEvent="panel"/>
              <touch left="0" top="0" width="100" height="100"><UiSound trigger="OnPointerUp" sound="tap"/></touch>
              <button left="100" top="0" width="100" height="100" clicked="view.PlayAudio(0)"/>
              <button left="200" top="0" width="100" height="100" clicked="view.PlayAudio(1)"/>
              <button left="300" top="0" width="100" height="100" clicked="view.PlayAudio(2)"/>
              <button left="400" top="0" width="100" height="100" clicked="view.PubClickFunc"/>
              <button left="500" top="0" width="100" height="100" isInteractable="false"/>
            </view>
            """));
        var screen = UIHelper.Show(_stage.Focus, _stage.Declare<TestScreen>("Loud", EnumUiType.Normal, hasView: false))!;
        _stage.Run();
        Assert.Equal("panel", Hear());

        // The point lies in the touch area, whose trigger is OnPointerUp, so "tap" may be loaded
        // only after the release.
        _stage.Press(50, 50);
        Assert.DoesNotContain("tap", _stage.Catalog.Loads);
        _stage.Release();
        Assert.Contains("tap", _stage.Catalog.Loads);
        _stage.Click(550, 50);
        Assert.DoesNotContain(Click, _stage.Catalog.Loads);
        // Clicks at 150, 250, 350 and 450 hit four buttons but add only three names, as index 2
        // lies past the two entries of AudioUseItems.
        for (var x = 150; x < 500; x += 100)
            _stage.Click(x, 50);
        Assert.Equal("click hum panel", Hear());
        Assert.Contains(Click, _stage.Catalog.Loads);

        // Nine agrees with the first panel, the tap, four button clicks and the three names just
        // heard.
        Assert.Equal(9, Count());
        screen.Close();
        _stage.Run();
        // One begins, and the hum ends.
        Assert.Equal("panel", Hear());
        Assert.Equal(9, Count());
        Assert.Empty(_stage.Journal.Errors);

        // Counts by probing the ids 0 to 999, so an instance with a higher id would be missed.
        int Count() => Enumerable.Range(0, 1000).Count(_audio.IsPlaying);
    }

    [Fact]
    public void A_button_that_closes_its_own_screen_is_heard_once()
    {
        _stage.Catalog.Provide("Page",
            () => _looks.Read("""<view><button key="Back" left="0" top="0" width="100" height="100"/></view>"""));
        UIHelper.Show(_stage.Focus, _stage.Declare<ClosingScreen>("Page", EnumUiType.Normal, hasView: false));
        _stage.Run();
        _stage.Click(50, 50);
        Assert.False(_stage.Window.HasName("Page", out _));
        // Only loads equal to the click's name are counted, so other loads do not matter.
        Assert.Single(_stage.Catalog.Loads, Click);
        Assert.Empty(_stage.Journal.Errors);
    }

    [Fact]
    public void A_button_that_leaves_the_scene_is_heard()
    {
        _stage.Catalog.Provide("Exit",
            () => _looks.Read("""<view><button key="Leave" left="0" top="0" width="100" height="100"/></view>"""));
        UIHelper.Show(_stage.Focus, _stage.Declare<LeavingScreen>("Exit", EnumUiType.Normal, hasView: false));
        _stage.Run();
        _stage.Click(50, 50);
        // Focus is read anew here and gives the scene that was entered.
        Assert.Equal("Combat", _stage.Focus.Name);
        Assert.Single(_stage.Catalog.Loads, Click);
    }

    private sealed class LeavingScreen : TestScreen, IUiClickedEventHandler
    {
        public void OnClicked(string key) => SceneManager.Instance!.RunAsync("Combat");
    }

    private sealed class ClosingScreen : TestScreen, IUiClickedEventHandler
    {
        public void OnClicked(string key) => Handle!.Close();
    }

    /// <summary>
    /// Empties the list as it reads, so each check covers only what was heard since the last one.
    /// </summary>
    private string Hear()
    {
        var heard = string.Join(" ", _heard);
        _heard.Clear();
        return heard;
    }
}
