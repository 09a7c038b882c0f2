using System.Collections;
using Engine.Motion;
using Engine.Objects;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>A card of the formation, with the experience that it got for a won fight.</summary>
public class CompleteAddExpItemBusiness : CompleteAddExpItemBusinessBase<CompleteAddExpItemData>
{
    // The times are in seconds.
    private const float Delay = 1;
    private const float FillTime = 1;

    private CardDataManager _cards = null!;
    private Coroutine? _animation;
    private Tween? _filling;

    protected override void OnRefresh()
    {
        Stop();
        if (List.Datacontext?[Index] is not CompleteAddExpItemData)
            throw new Exception("can not find card");
        base.OnRefresh();
        _cards = Context!.Require<CardDataManager>();
        m_Effect.Active = false;
        var card = _cards.GetCardInfo(data!.Key) ?? throw new Exception($"There is no card {data.Key}");
        m_Icon.Asset = card.CardBaseInfo.SmallIconAssets;
        m_Quality.Asset = CardFace.FindSmallFrame(Context, card.CardBaseInfo.Quality);
        ShowLevel(card.PlayerData.CardLevel - data.AddLevel);
        m_Gain.Text = NameGain(card, data.AddLevel);
        // The flag is also set for a card that lacked only the money for its next level.
        var isAtTop = data.isMax && _cards.GetCardNumber(data.Key, card.PlayerData.CardLevel + 1) == null;
        m_ExpTip.Text = isAtTop ? "已满级" : $"EXP+{data.ExpCount}";
        m_Process.Progress = isAtTop ? 1 : data.Start;
        if (!isAtTop)
            _animation = RoutineManager.Instance.Start(PlayAnim());
    }

    protected override void OnEnd()
    {
        Stop();
        base.OnEnd();
    }

    private void Stop()
    {
        RoutineManager.Stop(ref _animation);
        _filling?.Kill();
        _filling = null;
    }

    private IEnumerator PlayAnim()
    {
        yield return new WaitForSeconds(Delay);
        var start = Math.Clamp(data!.Start, 0, 1);
        var end = Math.Clamp(data.End, 0, 1);
        if (data.AddLevel < 1)
        {
            _filling = Fill(start, end, FillTime);
            yield break;
        }
        // The bar wraps once, regardless of the number of gained levels.
        var way = 1 - start + end;
        var first = way > 0 ? (1 - start) / way * FillTime : 0;
        _filling = Fill(start, 1, first).OnComplete(() =>
        {
            m_Effect.Active = true;
            ShowLevel(_cards.GetCardInfo(data.Key)!.PlayerData.CardLevel);
            Audio?.PlayUIByEvent(SoundEvents.LevelUp, 1);
            _filling = Fill(0, end, FillTime - first);
        });
    }

    private Tween Fill(float from, float to, float seconds) => Tween.Run(from, to, seconds, value => m_Process.Progress = value);

    /// <summary>What the last levels have brought the card: attack, or health to one that doesn't attack.</summary>
    private string NameGain(PlayerCardInfo card, int levels)
    {
        var level = card.PlayerData.CardLevel;
        if (levels < 1 || _cards.GetCardNumber(card.Key, level) is not { } now
            || _cards.GetCardNumber(card.Key, level - levels) is not { } before)
            return "";
        return now.Attack_1 > before.Attack_1 ? $"攻击+{now.Attack_1 - before.Attack_1:0}" : $"生命+{now.MAX_HP_1 - before.MAX_HP_1:0}";
    }

    private void ShowLevel(int level) => m_Level.Text = string.Format(m_Level.Format, level);
}
