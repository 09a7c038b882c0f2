using Engine.Canvas;
using Framework.Assets;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>An enemy whom the player meets for the first time. A click tells about it.</summary>
public class NewMonsterItemBusiness : NewMonsterItemBusinessBase<MonsterBaseInfoEntityGen>
{
    /// <summary>The click at the end of a drag isn't one.</summary>
    private bool _isDrag;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null || Context?.FindComponent<MonsterWikiDataManager>(true)?.GetMonsterWikiInfo(data.WikiId)?.IconAsset.AssetGuid() is not { Length: > 0 } icon)
            return;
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
