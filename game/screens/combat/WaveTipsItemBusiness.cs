/*
 * Every update places the marker of one wave above its gate, passes on the wave's progress, and
 * tells the animator when visibility changes. OnStart fetches the view and animator and records
 * the marker as hidden. Without a started runner or wave data, Update leaves everything as it was.
 */
using Engine.Motion;
using Engine.Objects;
using Framework.Base;
using Game.Modes;

namespace Game.Screens;

/// <summary>The marker above a gate, which is visible while a wave comes through. A boss who comes in isn't covered by it.</summary>
public class WaveTipsItemBusiness : WaveTipsItemBusinessBase<WaveInfo>, IUpdate
{
    private const float Gap = 10;

    private static readonly int Disappear = Animator.Id("Disappear");

    private MainCombatUIView? _view;
    private Animator? _animator;
    private bool _isShown;

    protected override void OnStart()
    {
        base.OnStart();
        _view = GetExtra<MainCombatUIView>();
        _animator = m_BG.Transform!.Parent!.GetComponent<Animator>();
        m_BG.Active = _isShown = false;
    }

    public void Update()
    {
        if (_view?.m_System is not { World.runner.Started: true } level || data == null)
            return;
        var marker = m_BG.Transform!;
        var place = ScenePoint.ToLocal(data.pos, (RectTransform)marker.Parent!);
        // With a marker height of 40, the offset above the gate's point is 20 + 10 = 30.
        marker.LocalPosition = new(place.X, place.Y + marker.Rect.Height / 2 + Gap, 0);
        var isComing = data.GetProgress(level.FightTime, out var progress) && !_view.IsBossComing;
        m_WaveProgress.Progress = progress;
        _view.Uncovering!.ShowHeroesWithSigns(marker);
        if (_isShown == isComing)
            return;
        _isShown = isComing;
        // Needed for hiding too, since the animator's Disappear switch does that.
        m_BG.Active = true;
        _animator?.SetBool(Disappear, !isComing);
    }
}
