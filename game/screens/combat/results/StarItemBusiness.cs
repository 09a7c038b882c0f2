using System.Collections;
using Engine.Objects;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>A star of a won level, which is full if its condition was met.</summary>
public class StarItemBusiness : StarItemBusinessBase<bool>
{
    // The seconds from one star to the next.
    private const float Step = 0.3f;

    /// <summary>The size of the middle star of three, compared with the others.</summary>
    private const float MiddleScale = 1.3f;

    private Coroutine? _reveal;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        RoutineManager.Stop(ref _reveal);
        m_StarIcon.Active = false;
        Item.Transform.LocalScale = new(Index == 1 && List.Datacontext!.Count == 3 ? MiddleScale : 1);
        _reveal = RoutineManager.Instance.Start(Reveal());
    }

    protected override void OnEnd()
    {
        RoutineManager.Stop(ref _reveal);
        base.OnEnd();
    }

    private IEnumerator Reveal()
    {
        yield return new WaitForSeconds((Index + 1) * Step);
        if (!data)
            yield break;
        m_StarIcon.Active = true;
        Audio?.PlayUIByEvent(SoundEvents.Stars[Index], 1);
    }
}
