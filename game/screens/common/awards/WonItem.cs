using System.Collections;
using Engine.Machine;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// An item that the player has won, in a list whose items appear one after another. The flash appears together with the item.
/// </summary>
internal sealed class WonItem(
    UiListitem item, IUiRect card, IUiImage icon, IUiText count, IUiImage? frame = null, IUiRect? flash = null, IUiImage? picture = null)
{
    /// <summary>The usual seconds from one item to the next, and in which one of them flips in.</summary>
    public const float Step = 0.2f, FlipTime = 0.2f;

    private const float Swollen = 1.2f;

    private Coroutine? _waiting;
    private Tween? _flip;

    /// <summary>Shows an item some time after its list was filled. It flips in if a time for that is given.</summary>
    /// <returns>The item's row in its table.</returns>
    public ItemEntityGen Show(RunnableNode context, ItemInfo won, float wait, float flipSeconds = 0)
    {
        if (_waiting != null)
            item.StopCoroutine(_waiting);
        _flip?.Complete();
        card.Active = false;
        if (flash != null)
            flash.Active = false;
        var row = context.Require<ItemDBModelGen>().GetData(won.Key)
            ?? throw new KeyNotFoundException($"There is no item {won.Key}.");
        ShowLook(row, icon, picture);
        count.Text = $"x{won.Num}";
        if (frame != null)
            frame.Asset = FindFrame(context, row);
        // One that was only out of sight doesn't wait for its turn again.
        wait -= GameTime.Time - item.Context!.SetCountTime;
        _waiting = item.StartCoroutine(Appear(wait, wait > 0 ? flipSeconds : 0));
        return row;
    }

    /// <summary>The frame for an item's quality.</summary>
    public static string FindFrame(RunnableNode context, ItemEntityGen item) =>
        context.Require<CommonResManger>().Get("Item", $"quality_{item.Quality}");

    /// <summary>Shows an item's picture where there is room for one and it has one, or else its icon.</summary>
    public static void ShowLook(ItemEntityGen item, IUiImage icon, IUiImage? picture)
    {
        var isPictured = picture != null && item.Picture.NotNull();
        icon.Asset = isPictured ? "" : item.Icon.AssetGuid();
        if (picture != null)
            picture.Asset = isPictured ? item.Picture.AssetGuid() : "";
    }

    private IEnumerator Appear(float wait, float flipSeconds)
    {
        yield return new WaitForSeconds(wait);
        card.Active = true;
        if (flash != null)
            flash.Active = true;
        if (flipSeconds <= 0)
            yield break;
        var area = card.Transform!;
        area.LocalRotation = Mathematics.FromEuler(new(0, -90, 0));
        area.LocalScale = new(Swollen);
        _flip = new TweenSequence()
            .Append(area.TweenLocalRotation(Quaternion.Identity, flipSeconds))
            .Insert(0, area.TweenScale(1, flipSeconds));
    }
}
