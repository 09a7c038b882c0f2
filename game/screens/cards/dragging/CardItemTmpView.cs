using Framework.Base;

namespace Game.Screens;

/// <param name="IconAsset">The address of the card's small picture.</param>
/// <param name="Quality">The card's quality.</param>
public record CardItemTmpData(string IconAsset, int Quality);

/// <summary>The card that follows the finger.</summary>
public class CardItemTmpView : CardItemTmpViewBase
{
    public override object MakeExample(RunnableNode context) => new CardItemTmpData("picture/tower_arc", 2);

    public override void OnStart()
    {
        base.OnStart();
        var card = Parameter as CardItemTmpData ?? throw new Exception("There is no card to be dragged.");
        m_Img_Icon.Asset = card.IconAsset;
        m_Img_Quality.Asset = CardFace.FindSmallFrame(Context, card.Quality);
    }
}
