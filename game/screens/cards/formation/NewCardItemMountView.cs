using Engine.Motion;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>The card that replaces another one, and the position from which it comes.</summary>
public record NewCardItemMountViewData(PlayerCardInfo Info, float3 Pos);

/// <summary>Shows the card that replaces another one, while the player chooses which.</summary>
public class NewCardItemMountView : NewCardItemMountViewBase
{
    private const float FlySeconds = 0.3f;

    /// <summary>The widths of an empty bar and of a full one.</summary>
    private static readonly float2 BarWidth = new(20, 210);

    public override object MakeExample(RunnableNode context)
    {
        FormationExample.Make(context);
        return new NewCardItemMountViewData(context.Require<CardDataManager>().GetCardInfo(2010)!, default);
    }

    public override void OnStart()
    {
        base.OnStart();
        var (info, place) = Parameter as NewCardItemMountViewData ?? throw new Exception("The mount needs a card.");
        var card = info.CardBaseInfo;
        m_Mount.Transform!.Position = place;
        m_Mount.Transform.TweenLocalPosition(default, FlySeconds);
        m_Cost.Text = Digits.Of(card.Cost);
        m_Icon.Asset = card.IconAssets;
        m_Quality.Asset = CardFace.FindFrame(Context, card.Quality);
        m_Level.Text = string.Format(m_Level.Format, info.PlayerData.CardLevel);
        m_Name1.Text = card.Name;

        new ExperienceBar(m_Data, m_Upgrade, m_ExpBar, m_ExpTip, BarWidth).Show(Context, info);
    }
}
