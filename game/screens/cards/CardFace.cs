using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Shows a card in a list item.</summary>
internal sealed class CardFace(
    IUiImage icon, IUiImage ground, IUiImage costGround, IUiText cost, IUiText costOfBest, IUiText level, IUiText name, ExperienceBar bar)
{
    private const int BestQuality = 3;

    public void Show(RunnableNode context, PlayerCardInfo info)
    {
        var card = info.CardBaseInfo;
        var isBest = card.Quality >= BestQuality;
        cost.Text = costOfBest.Text = Digits.Of(card.Cost);
        cost.Active = !isBest;
        costOfBest.Active = isBest;
        icon.Asset = card.IconAssets;
        ground.Asset = FindFrame(context, card.Quality);
        costGround.Asset = Find(context, $"cost_quality{(isBest ? BestQuality : 1)}");
        level.Text = Digits.Of(info.PlayerData.CardLevel);
        name.Text = card.Name;
        bar.Show(context, info);
    }

    /// <summary>The frame around a card's picture, which shows the card's quality.</summary>
    public static string FindFrame(RunnableNode context, int quality) => Find(context, $"big_bg_quality{quality}");

    /// <summary>The frame around a card's small picture.</summary>
    public static string FindSmallFrame(RunnableNode context, int quality) => Find(context, $"small_bg_quality{quality}");

    private static string Find(RunnableNode context, string picture) =>
        context.Require<CommonResManger>().Get("TowerFormationPanel", picture);
}

/// <summary>Shows the experience of a card, or that it suffices for the next level.</summary>
/// <param name="progress">The element that is visible until the experience suffices.</param>
/// <param name="ready">The element that is visible when the experience suffices.</param>
/// <param name="bar">The bar that grows with the experience.</param>
/// <param name="tip">The text with the experience, and with the amount that the next level needs.</param>
/// <param name="widths">The widths of an empty bar and of a full one.</param>
internal sealed class ExperienceBar(IUiRect progress, IUiRect ready, IUiRect bar, IUiText tip, float2 widths)
{
    public void Show(RunnableNode context, PlayerCardInfo info)
    {
        var cards = context.Require<CardDataManager>();
        var next = cards.GetCardNumber(info.Key, info.PlayerData.CardLevel + 1);
        var part = cards.GetCurrentExpScale(info.Key);
        tip.Text = next == null ? "满级" : $"{context.Require<ItemDataManager>().GetItemNum(info.CardBaseInfo.ExpID)}/{next.ExpCount}";
        ready.Active = next != null && part >= 1;
        progress.Active = !ready.Active;
        if (progress.Active)
            bar.Transform!.SetSize(0, widths.X + (widths.Y - widths.X) * part);
    }
}
