using System.Globalization;
using Engine.Canvas;
using Engine.Entities;
using Engine.Input;
using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

// This part handles touches on the map, on the console and on the bonds. When a finger is lifted, the events come in this order: the end
// of the drag, the end of the press, and a click, even after a drag.
public partial class MainCombatUIView : IUiDoubleTouchEventHandler
{
    private const string PlatformTag = "Platform", BaseSkillObject = "UI_DAZHAO";

    /// <summary>The largest distance between the camera and the console, in units.</summary>
    private const float Reach = 1000;

    /// <summary>The height above its platform at which a card's model follows the finger, in units.</summary>
    private const float HoldHeight = 3;

    private readonly PressAnimation _bondPress = new(CombatSmallFettersItemBusiness.Reset, CombatSmallFettersItemBusiness.Set);

    /// <summary>The pointer of the move that the player aims; null if there is none.</summary>
    private ISelectionPointer? _pointer;

    /// <summary>The card that the player holds; null if there is none.</summary>
    private Hand.HeldCard? _card;

    /// <summary>The slot whose card this press has put back; -1 if there is none. A drag takes the card along again.</summary>
    private int _returnedSlot = -1;

    /// <summary>What the player reads about the held card; null while it isn't open.</summary>
    private PropUpgradeSkillInfoView? _cardTip;

    /// <summary>The selected hero, who goes to the place of the next tap or to the end of the drag.</summary>
    private Entity m_heroEntity;

    /// <summary>Whether the current press has selected the hero.</summary>
    private bool _heroDrag;

    /// <summary>Whether he was selected before that. Then a tap deselects him, while a drag sends him off as always.</summary>
    private bool _wasSelected;

    /// <summary>Whether the current press has become a drag.</summary>
    private bool _drag;

    /// <summary>
    /// Whether the drag began on a supply, which it has used, or on the ring where the last one was a moment ago. Others on free ground
    /// move the view.
    /// </summary>
    private bool _isSupplyDrag;

    /// <summary>The building that is pressed, and the one that is being moved.</summary>
    private Entity _choosingBuild, _choosedBuild;

    private bool isDoubleBeginTouch;

    /// <summary>Whether the player touches the screen or aims, or the fight is over.</summary>
    private bool IsBusy => Touches.Count > 0 || _pointer != null || _card != null || LevelStatus != CombatStatus.Combat;

    /// <summary>The slot of the card that the player holds; -1 if there is none.</summary>
    private int _curIndex => _card?.Slot ?? -1;

    private CombatStatus LevelStatus => m_System!.World.GetSingleton<CombatMapMainComponent>().Status;

    public void OnDoubleTouch(string key, UiDoubleTouchEventType type, DoubleTouchEventData data)
    {
        isDoubleBeginTouch = type != UiDoubleTouchEventType.EndDoubleTouch;
        if (m_System == null || LevelStatus > CombatStatus.Combat)
            return;
        if (type == UiDoubleTouchEventType.DoubleTouchDragging)
            CameraManager.Instance!.PinchView(data.deltaDistance);
        else if (type == UiDoubleTouchEventType.EndDoubleTouch)
            CameraManager.Instance!.ResetCameraView(CameraStateFilter.Far, _cameraConfig.resetTime, _cameraConfig.resetEaseType);
    }

    /// <summary>Lets the held card follow the finger: as a model over the console, and as an indicator on the map.</summary>
    public void DragProp(float2 position)
    {
        if (_card == null)
            return;
        if (LevelStatus != CombatStatus.Combat)
        {
            CancelPointer();
            return;
        }
        var isOverHand = Aim(_card, position);
        CombatConsole?.SetPropStatus(_curIndex, isOverHand, isOverHand ? FindHeldPosition(position) : default);
    }

    /// <summary>Plays the held card. Over the console and its ring, it returns to its platform instead.</summary>
    public void UseProp(float2 position)
    {
        if (_card == null)
            return;
        var isPutBack = IsOverHand(position, out _);
        var result = isPutBack ? CardPlay.NoRoom : _card.Play(position);
        var sound = isPutBack || result == CardPlay.Played ? SoundEvents.CardDropped : SoundEvents.CardRefused;
        // The notice has a sound of its own.
        if (result == CardPlay.TooLittleEnergy)
            ShowTip(TipIds.TooLittleBuildEnergy);
        else if (result == CardPlay.NoRoom && !isPutBack)
            ShowTip(FindPlaceTip(position));
        else
            AudioManager.Instance?.PlayUIByEvent(sound, 1);
        if (result != CardPlay.Played)
            _card.PutBack();
    }

    /// <summary>Whether a hero stands under a point of the screen.</summary>
    public bool IsHeroAt(float2 position) => m_System!.Pick(position, CommonFilterUtil.HeroFilter, selectIfHit: false) != Entity.Null;

    protected override void OnOperateAreaPointer(UiPointerEventType type, PointerEventData? data)
    {
        if (m_System == null || data == null)
            return;
        switch (type)
        {
            case UiPointerEventType.Down:
                PressMap(data.Position);
                break;
            case UiPointerEventType.Click:
                ClickMap(data.Position);
                break;
            case UiPointerEventType.DoubleClick:
                var hero = m_System.PickHero(data.Position, selectIfHit: true);
                if (m_System.StartInteractSkill(hero))
                    AudioManager.Instance?.PlayUIByEvent(SoundEvents.SkillCast, 1);
                else
                    m_System.HeroSelect(hero, false);
                break;
            case UiPointerEventType.BeginDrag:
                BeginMapDrag(data);
                break;
            case UiPointerEventType.Dragging:
                DragMap(data);
                break;
            case UiPointerEventType.EndDrag when IsReleased(data):
                EndMapDrag(data.Position);
                break;
            case UiPointerEventType.EndDrag:
                CancelPointer();
                break;
        }
    }

    protected override void OnConsoleExpendAreaPointer(UiPointerEventType type, PointerEventData? data)
    {
        if (m_System == null || data == null)
            return;
        if (type == UiPointerEventType.Down)
            PressConsole(data.Position);
        else if (type == UiPointerEventType.BeginDrag && _returnedSlot >= 0 && LevelStatus == CombatStatus.Combat)
            PickUpProp(_returnedSlot, data.Position);
        if (_card == null)
            return;
        switch (type)
        {
            case UiPointerEventType.Up or UiPointerEventType.EndDrag when !IsReleased(data):
                CancelPointer();
                break;
            case UiPointerEventType.Up:
                // A card that was only tapped is played by the next tap on the map.
                _card.MoveTo(data.Position);
                ShowPropSkill();
                break;
            case UiPointerEventType.BeginDrag:
                ShowPropSkill();
                break;
            case UiPointerEventType.Dragging:
                DragProp(data.Position);
                break;
            case UiPointerEventType.EndDrag:
                FinishPointer(data.Position);
                break;
        }
    }

    protected override void OnSmallFettersListEventPointer(UiPointerEventType type, PointerEventData? data)
    {
        _bondPress.Follow(type);
        if (type != UiPointerEventType.Click || !IsFighting || _currentFettersInfos.Count == 0)
            return;
        PutDown();
        m_Fetters.Active = true;
        m_FettersDetailList.Datacontext = _currentFettersInfos;
        m_System!.World.Stop(m_Fetters);
    }

    /// <summary>
    /// Whether the player has lifted the only finger. A drag doesn't count if the system ended it, or if a second finger joined.
    /// </summary>
    private static bool IsReleased(PointerEventData data) => data.Hit != null && Touches.Count == 1;

    /// <summary>Whether a point lies on the console or on its ring. The area is the ring's or, for other points, the console's.</summary>
    private bool IsOverHand(float2 position, out Rect area)
    {
        area = m_SupplyFrame.ScreenRect;
        if (!area.Contains(position))
            area = m_ConsoleArea.ScreenRect;
        return area.Contains(position);
    }

    /// <summary>Shows where the held card would go. False on the map, true over the console and its ring, where it shows nothing.</summary>
    private bool Aim(Hand.HeldCard card, float2 position)
    {
        var isOverHand = IsOverHand(position, out var area);
        m_System!.Input!.ReservedArea = area;
        card.MoveTo(position);
        _cardTip?.Finger = isOverHand ? null : position;
        return isOverHand;
    }

    /// <summary>
    /// Hides indicators over the console, aims the held card anew, since the view may move under a still finger, and takes it back when the
    /// fight is over.
    /// </summary>
    private unsafe void UpdatePointer()
    {
        if (m_System!.Input is { } input)
        {
            if (_card != null)
                Aim(_card, _card.Point);
            else
                input.ReservedArea = m_ConsoleArea.ScreenRect;
        }
        var isFallen = m_heroEntity != Entity.Null && !m_System.Nodes.TryGet(m_heroEntity, out _, EntityRequireLevel.MustAlive);
        if (isFallen || _card != null && LevelStatus != CombatStatus.Combat)
            CancelPointer();
    }

    private void EndPointer()
    {
        CancelPointer();
        m_heroEntity = _choosingBuild = _choosedBuild = Entity.Null;
        _heroDrag = _drag = isDoubleBeginTouch = false;
    }

    private void PressMap(float2 position)
    {
        CloseCharacterSimpleInfo();
        _choosingBuild = Entity.Null;
        // No click has come if the last press ended on something else.
        _heroDrag = _drag = false;
        // While a card is held, a press means the tile, even behind a unit.
        var hit = _card != null ? Entity.Null : m_System!.PickHero(position, selectIfHit: false);
        // Heroes are looked for first, so that a tower doesn't hide the hero behind it.
        if (hit == Entity.Null && _card == null)
            hit = m_System!.Pick(position, CommonFilterUtil.TargetFilter, selectIfHit: false);
        if (hit == Entity.Null)
        {
            _card?.MoveTo(position);
            if (_pointer != null)
                m_System!.Input!.SetPointer(position);
            return;
        }
        _wasSelected = hit == m_heroEntity;
        CancelPointer();
        var classify = m_System!.World.EntityManager.Get<EntityClassify>(hit);
        if (!CommonFilterUtil.HeroFilter.Have(classify) && !CommonFilterUtil.SummonerFilter.Have(classify))
            _choosingBuild = hit;
        else
            ChooseHero(hit, position);
    }

    /// <summary>Selects a hero, who then goes to the end of the drag or to the place of the next tap.</summary>
    private void ChooseHero(Entity hero, float2 position)
    {
        _pointer = m_System!.StartMove(hero, position);
        m_System.Input!.UIIndicatorDisplay(false);
        _heroDrag = _pointer != null;
        m_heroEntity = _heroDrag ? hero : Entity.Null;
        m_System.HeroSelect(hero, _heroDrag);
        ShowNumbers(hero);
    }

    private void ClickMap(float2 position)
    {
        // The click belongs to a press that has already selected or moved something.
        if (_choosedBuild != Entity.Null || _heroDrag || _drag)
        {
            if (_heroDrag && _wasSelected)
                CancelPointer();
            _choosedBuild = Entity.Null;
            _heroDrag = _drag = false;
            return;
        }
        if (_card is { Fits: true } && !IsOverHand(position, out _) || !TapEntity(position))
            FinishPointer(position);
        else
            CancelPointer();
    }

    /// <summary>Uses the building, drop or enemy under a tap. False if there is only ground.</summary>
    private bool TapEntity(float2 position)
    {
        var building = m_System!.Pick(position, CommonFilterUtil.BuildAndBaseFilter, selectIfHit: true);
        if (building != Entity.Null)
        {
            ShowNumbers(building);
            m_System.StartInteractSkill(building);
            return true;
        }
        return m_System.Collect(position) || m_System.Pick(position, CommonFilterUtil.MonsterFilter, selectIfHit: true) != Entity.Null;
    }

    private void BeginMapDrag(PointerEventData data)
    {
        _drag = true;
        _isSupplyDrag = _card == null && _pointer == null
            && (m_System!.Collect(data.PressPosition) || m_SupplyFrame.ScreenRect.Contains(data.PressPosition));
        if (_choosingBuild != Entity.Null)
        {
            if (LevelStatus != CombatStatus.Prepare)
                return;
            _choosedBuild = _choosingBuild;
            _choosingBuild = Entity.Null;
            _pointer = m_System!.StartJump(_choosedBuild, data.Position);
        }
        else if (_heroDrag)
            m_System!.Input!.UIIndicatorDisplay(true);
    }

    private void DragMap(PointerEventData data)
    {
        if (_card != null)
            DragProp(data.Position);
        else if (_pointer != null)
            m_System!.Input!.SetPointer(data.Position);
        else if (!isDoubleBeginTouch && !_isSupplyDrag)
            CameraManager.Instance!.MoveView(data.Delta, rangeLimit: true);
    }

    private void EndMapDrag(float2 position)
    {
        _heroDrag = false;
        FinishPointer(position);
    }

    private void PressConsole(float2 position)
    {
        CloseCharacterSimpleInfo();
        _returnedSlot = -1;
        if (CombatConsole is not { } console || !console.CanOperation())
            return;
        var selected = _curIndex;
        CancelPointer();
        var hit = Collider.Cast(CameraManager.Instance!.Camera.RayThrough(position), Reach)?.GameObject;
        if (hit == null || LevelStatus != CombatStatus.Combat)
            return;
        if (hit.Name == BaseSkillObject)
            OnBaseSkillClick();
        else if (hit.Tag == PlatformTag)
        {
            var slot = FindSlot(hit.Name);
            if (slot == selected)
                _returnedSlot = slot;
            else
                PickUpProp(slot, position);
        }
    }

    /// <summary>The slot of a platform, whose name ends with a number that is counted from 1.</summary>
    private static int FindSlot(string platform) =>
        int.Parse(platform.AsSpan(platform.LastIndexOf('_') + 1), CultureInfo.InvariantCulture) - 1;

    private void PickUpProp(int slot, float2 position)
    {
        _card = m_System!.Hand?.Take(slot, position);
        if (_card == null)
        {
            if (m_System.Hand?.Check(slot) == CardPlay.Fallen && IsHero(slot))
                ShowTip(TipIds.HeroFallen);
            return;
        }
        CombatConsole!.SelectProp(slot);
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.CardTaken, 1);
    }

    private bool IsHero(int slot) =>
        m_System!.Hand!.Slots[slot] is { } card && Context.Require<CardDataManager>().GetHomeHeroId(CardPartIds.CardOf(card.Id)) > 0;

    /// <summary>Why the held card doesn't fit a place.</summary>
    private unsafe int FindPlaceTip(float2 position)
    {
        if (IsHero(_curIndex))
            return TipIds.HeroPlace;
        // Of all that stands there, only repaired ruins have no skill for stars.
        var unit = m_System!.Pick(position, CommonFilterUtil.SelfCharacterFilter, selectIfHit: false);
        return unit != Entity.Null && EntityNode.GetFirstFilterChild(m_System.Nodes[unit], CommonFilterUtil.EvolutionSkillFilter).IsNull
            ? TipIds.RepairedTower
            : TipIds.TowerPlace;
    }

    /// <summary>Shows the skill that the unit gets when the held card is played.</summary>
    private void ShowPropSkill()
    {
        var card = m_System!.Hand!.Slots[_curIndex];
        if (card != null && Context.Require<CardDataManager>().GetSkillInfoWithLevel(card.Id, card.Count + 1) is { } skill)
            _cardTip = (UIHelper.Show(Context, UIDefines.PropUpgradeSkillInfo, skill) as UiNode)?.VM as PropUpgradeSkillInfoView;
    }

    /// <summary>Puts the held card back on its platform, unless it was played.</summary>
    private void ReturnProp()
    {
        CombatConsole?.SetPropStatus(_curIndex, m_System!.Hand!.Slots[_curIndex] != null, default);
        CombatConsole?.UnselectProp(_curIndex);
        UIHelper.Hide(Context, UIDefines.PropUpgradeSkillInfo);
        _cardTip = null;
        _card = null;
    }

    /// <summary>The position of the held card's model under the finger, in the space of its platform.</summary>
    private float3 FindHeldPosition(float2 position)
    {
        var platform = CombatConsole!.Platforms[_curIndex];
        var sight = CameraManager.Instance!.Camera.RayThrough(position);
        return platform.ToLocal(CombatUtility.RayHit(sight, platform.Position.Y + HoldHeight));
    }

    private void CancelPointer()
    {
        _returnedSlot = -1;
        _card?.PutBack();
        if (_pointer != null)
            _pointer.Status = SelectionPointerStatus.Cancel;
        EndAim();
    }

    /// <summary>
    /// Takes back what the player aims, before a panel covers the fight and stops it. The line to there would lie on the panel.
    /// </summary>
    private void PutDown()
    {
        CancelPointer();
        m_System!.Input?.InputUpdate();
    }

    /// <summary>Carries out what the player aims at a position.</summary>
    private void FinishPointer(float2 position)
    {
        UseProp(position);
        if (_pointer != null)
        {
            m_System!.Input!.SetPointer(position);
            _pointer.Status = SelectionPointerStatus.Finished;
        }
        EndAim();
    }

    private void EndAim()
    {
        DeselectHero();
        _pointer = null;
        if (_card != null)
            ReturnProp();
    }

    private void DeselectHero()
    {
        m_System!.HeroSelect(m_heroEntity, false);
        m_heroEntity = Entity.Null;
    }
}
