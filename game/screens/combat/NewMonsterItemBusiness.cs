using Engine.Canvas;
using Framework.Assets;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The icon of an enemy that the player meets for the first time. A tap opens the page about it.</summary>
public class NewMonsterItemBusiness : NewMonsterItemBusinessBase<MonsterBaseInfoEntityGen>
{
    /// <summary>Whether the press has become a drag, whose click doesn't count.</summary>
    private bool _isDrag;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            return;
        var wiki = Context?.FindComponent<MonsterWikiDataManager>(true);
        if (wiki?.GetMonsterWikiInfo(data.WikiId)?.IconAsset.AssetGuid() is { Length: > 0 } icon)
            m_Icon.Asset = icon;
    }

    protected override void OnMaskPointer(UiPointerEventType type, PointerEventData? pointer)
    {
        if (type == UiPointerEventType.Down)
            _isDrag = false;
        else if (type == UiPointerEventType.BeginDrag)
            _isDrag = true;
        else if (type == UiPointerEventType.Click && !_isDrag && data != null)
            GetExtra<MainCombatUIView>()?.OnNewMonsterIconClick(data);
    }
}
