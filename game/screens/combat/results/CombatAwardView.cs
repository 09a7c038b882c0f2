using System.Collections;
using Engine.Objects;
using Framework.App;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Lights up the stars of a level one after another. The parameter is their number.</summary>
public class CombatAwardView : CombatAwardViewBase
{
    private const string Lobby = "Lobby";

    // The seconds from one star to the next.
    private const float Step = 0.2f;

    private int _starCount;
    private IUiRect[] _stars = [];
    private Coroutine? _display;

    public override object MakeExample(RunnableNode context) => 2;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _stars = [m_Star_1, m_Star_2, m_Star_3];
    }

    public override void OnStart()
    {
        base.OnStart();
        // The stars of the last opening are still lit.
        foreach (var star in _stars)
            star.Active = false;
        RequireParameter(out _starCount);
        _display = RoutineManager.Instance.Start(StarDisplay());
    }

    public override void OnEnd()
    {
        RoutineManager.Stop(ref _display);
        base.OnEnd();
    }

    protected override void OnOKBtnClick()
    {
        if (SceneManager.Instance!.HasScene(Lobby))
            SceneManager.Instance.RunAsync(Lobby);
        else if (Context.FindComponent<LevelDataManger>(true) is { } levels)
            levels.OpenCity();
    }

    private IEnumerator StarDisplay()
    {
        for (var i = 0; i < Math.Min(_starCount, _stars.Length); i++)
        {
            yield return new WaitForSeconds(Step);
            _stars[i].Active = true;
        }
    }
}
