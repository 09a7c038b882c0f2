using System.Globalization;
using Engine.Canvas;
using Engine.Entities;
using Engine.Input;
using Engine.Machine;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

// What the player's fingers do on the map, on the console and on the bonds. A finger that lets go tells so in this order: the end of its drag, the end of
// its press, and a click, also after a drag.
public partial class MainCombatUIView : IUiDoubleTouchEventHandler
{
    private const string PlatformTag = "Platform", BaseSkillObject = "UI_DAZHAO";

    /// <summary>How far away the console is at most, in units.</summary>
    private const float Reach = 1000;

    /// <summary>Units above its platform at which a card's model follows the finger.</summary>
    private const float HoldHeight = 3;

    /// <summary>How much the view comes closer for each pixel and second of a pinch.</summary>
    private const float ZoomSpeed = 4;

    private const int TooLittleEnergyTip = 1000;

    private static readonly int Enter = Animator.Id("Enter"), Leave = Animator.Id("End");

    /// <summary>What the player aims; null for nothing.</summary>
    private ISelectionPointer? _pointer;

    /// <summary>Runs where the player lets go of it on the map, or taps.</summary>
    private Action<float2>? _pointerCallBack;

    /// <summary>Runs when something else takes its place, or nothing.</summary>
    private Action? _pointerCancelCallBack;

    /// <summary>The hero who waits to be told where to go.</summary>
    private Entity m_heroEntity;

    /// <summary>Whether this press has chosen him.</summary>
    private bool _heroDrag;

    /// <summary>Whether this press has become a drag.</summary>
    private bool _drag;

    /// <summary>A building that is pressed, and one that is moved.</summary>
    private Entity _choosingBuild, _choosedBuild;

    /// <summary>The slot of the card that the player holds; -1 for none.</summary>
    private int _curIndex = -1;

    private bool isDoubleBeginTouch;
    private bool _fettersDrag;

    private CombatStatus LevelStatus => m_System!.World.GetSingleton<CombatMapMainComponent>().Status;

    public void OnDoubleTouch(string key, UiDoubleTouchEventType type, DoubleTouchEventData data)
    {
        if (m_System == null || LevelStatus > CombatStatus.Combat)
            return;
        isDoubleBeginTouch = type != UiDoubleTouchEventType.EndDoubleTouch;
        if (type == UiDoubleTouchEventType.DoubleTouchDragging)
            CameraManager.Instance!.ScaleView(data.deltaDistance * GameTime.Delta * ZoomSpeed);
        else if (type == UiDoubleTouchEventType.EndDoubleTouch)
            CameraManager.Instance!.ResetCameraView(CameraStateFilter.Far, _cameraConfig.resetTime, _cameraConfig.resetEaseType);
    }

    /// <summary>Takes the card that the player holds along with the finger: over the console its model, on the map its mark.</summary>
    public void DragProp(float2 position)
    {
        if (_curIndex < 0)
            return;
        if (LevelStatus != CombatStatus.Combat)
        {
            CancelPointer();
            return;
        }
        var isOverConsole = m_ConsoleArea.ScreenRect.Contains(position);
        CombatConsole?.SetPropStatus(_curIndex, isOverConsole, isOverConsole ? FindHeldPlace(position) : default);
    }

    /// <summary>Plays the card that the player holds. Over the console he puts it back.</summary>
    public void UseProp(float2 position)
    {
        if (_curIndex < 0)
            return;
        var result = m_ConsoleArea.ScreenRect.Contains(position) ? CardPlay.NoRoom : m_System!.Hand!.Drop(_curIndex, position);
        if (result == CardPlay.TooLittleEnergy)
            ShowTip(TooLittleEnergyTip);
        if (result != CardPlay.Played && _pointer != null)
            _pointer.Status = SelectionPointerStatus.Cancel;
    }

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
                m_System.StartInteractSkill(m_System.Pick(data.Position, CommonFilterUtil.HeroFilter, selectIfHit: true));
                break;
            case UiPointerEventType.BeginDrag:
                BeginMapDrag(data.Position);
                break;
            case UiPointerEventType.Dragging:
                DragMap(data);
                break;
            case UiPointerEventType.EndDrag when IsLetGo(data):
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
        if (_curIndex < 0 || _pointer == null)
            return;
        switch (type)
        {
            case UiPointerEventType.Up or UiPointerEventType.EndDrag when !IsLetGo(data):
                CancelPointer();
                break;
            case UiPointerEventType.Up:
                // It was only tapped, and waits for a tap on the map.
                m_System.Input!.SetPointer(data.Position);
                _pointerCallBack = UseProp;
                ShowPropSkill();
                break;
            case UiPointerEventType.BeginDrag:
                ShowPropSkill();
                break;
            case UiPointerEventType.Dragging:
                DragProp(data.Position);
                if (_pointer != null)
                    m_System.Input!.SetPointer(data.Position);
                break;
            case UiPointerEventType.EndDrag:
                UseProp(data.Position);
                ReplacePointer(null);
                break;
        }
    }

    protected override void OnSmallFettersListEventPointer(UiPointerEventType type, PointerEventData? data)
    {
        switch (type)
        {
            case UiPointerEventType.Down:
                MoveBonds(Enter);
                break;
            case UiPointerEventType.Dragging:
                _fettersDrag = true;
                MoveBonds(Leave);
                break;
            case UiPointerEventType.Up:
                if (!_fettersDrag)
                    MoveBonds(Leave);
                _fettersDrag = false;
                break;
            case UiPointerEventType.Click when m_System is { Status: CombatStatus.Combat } && _currentFettersInfos.Count > 0:
                m_Fetters.Active = true;
                m_FettersDetailList.Datacontext = _currentFettersInfos;
                m_System.World.Stop();
                break;
        }
    }

    private static void MoveBonds(int trigger)
    {
        UIEventSystemExtend.Broadcast(CombatSmallFettersItemBusiness.Reset, Enter);
        UIEventSystemExtend.Broadcast(CombatSmallFettersItemBusiness.Reset, Leave);
        UIEventSystemExtend.Broadcast(CombatSmallFettersItemBusiness.Set, trigger);
    }

    /// <summary>A finger that the system takes, or that another one joins, means nothing.</summary>
    private static bool IsLetGo(PointerEventData data) => data.Hit != null && Touches.Count == 1;

    /// <summary>Comes with each frame: the player can't hold a card when the fight is over.</summary>
    private void UpdatePointer()
    {
        if (m_System!.Input is { } input)
            input.ReservedArea = m_ConsoleArea.ScreenRect;
        if (_curIndex >= 0 && LevelStatus != CombatStatus.Combat)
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
        _choosingBuild = Entity.Null;
        _drag = false;
        // A card that waits for its place may go behind somebody who is in sight.
        var hit = _curIndex >= 0 ? Entity.Null : m_System!.Pick(position, CommonFilterUtil.HeroFilter, selectIfHit: false);
        // A tower doesn't hide the hero behind it.
        if (hit == Entity.Null && _curIndex < 0)
            hit = m_System!.Pick(position, CommonFilterUtil.TargetFilter, selectIfHit: false);
        if (hit == Entity.Null)
        {
            if (_pointer != null)
                m_System!.Input!.SetPointer(position);
            return;
        }
        var isSelected = hit == m_heroEntity;
        CancelPointer();
        var classify = m_System!.World.EntityManager.Get<EntityClassify>(hit);
        if (!CommonFilterUtil.HeroFilter.Have(classify) && !CommonFilterUtil.SummonerFilter.Have(classify))
            _choosingBuild = hit;
        else if (!isSelected)
            ChooseHero(hit, position);
    }

    /// <summary>He waits for the end of the drag, or for a tap, to go there.</summary>
    private void ChooseHero(Entity hero, float2 position)
    {
        ReplacePointer(m_System!.StartMove(hero, position));
        m_System.Input!.UIIndicatorDisplay(false);
        _heroDrag = _pointer != null;
        m_heroEntity = _heroDrag ? hero : Entity.Null;
        m_System.HeroSelect(hero, _heroDrag);
    }

    private void ClickMap(float2 position)
    {
        // The press has done something already.
        if (_choosedBuild != Entity.Null || _heroDrag || _drag)
        {
            _choosedBuild = Entity.Null;
            _heroDrag = _drag = false;
            return;
        }
        if (_curIndex >= 0 && _pointer is SelectionPointer { Result: true } || !TouchSomebody(position))
            FinishPointer(position);
        else
            CancelPointer();
    }

    /// <summary>Whether the tap was meant for who is there, and not for the ground.</summary>
    private bool TouchSomebody(float2 position)
    {
        var building = m_System!.Pick(position, CommonFilterUtil.BuildAndBaseFilter, selectIfHit: true);
        if (building != Entity.Null)
        {
            m_System.StartInteractSkill(building);
            return true;
        }
        var drop = m_System.Pick(position, CommonFilterUtil.DropFilter, selectIfHit: true);
        if (drop != Entity.Null)
        {
            m_System.Collect(drop);
            return true;
        }
        return m_System.Pick(position, CommonFilterUtil.MonsterFilter, selectIfHit: true) != Entity.Null;
    }

    private void BeginMapDrag(float2 position)
    {
        _drag = true;
        if (_choosingBuild != Entity.Null)
        {
            if (LevelStatus != CombatStatus.Prepare)
                return;
            _choosedBuild = _choosingBuild;
            _choosingBuild = Entity.Null;
            ReplacePointer(m_System!.StartJump(_choosedBuild, position));
        }
        else if (_heroDrag)
            m_System!.Input!.UIIndicatorDisplay(true);
    }

    private void DragMap(PointerEventData data)
    {
        DragProp(data.Position);
        if (_pointer != null)
            m_System!.Input!.SetPointer(data.Position);
        else if (!isDoubleBeginTouch)
            CameraManager.Instance!.MoveView(data.Delta, rangeLimit: true);
    }

    private void EndMapDrag(float2 position)
    {
        _heroDrag = false;
        FinishPointer(position);
    }

    private void PressConsole(float2 position)
    {
        if (CombatConsole is not { } console || !console.CanOperation())
            return;
        var selected = _curIndex;
        CancelPointer();
        var hit = Collider.Cast(CameraManager.Instance!.Camera.RayThrough(position), Reach)?.GameObject;
        if (hit == null || LevelStatus != CombatStatus.Combat)
            return;
        if (hit.Name == BaseSkillObject)
            UseBaseSkill();
        else if (hit.Tag == PlatformTag && FindSlot(hit.Name) is var slot && slot != selected)
            TakeProp(slot, position);
    }

    private void UseBaseSkill()
    {
        var entities = m_System!.World.EntityManager;
        if (!m_System.IsBastionStanding || entities.Get<EntityResources>(BaseTower).Mp < entities.Get<EntityNumber>(BaseTower).Value.MAX_MP)
            return;
        CombatConsole!.SkillUse();
        m_System.StartInteractSkill(BaseTower);
    }

    /// <summary>Platforms are counted from 1 on.</summary>
    private static int FindSlot(string platform) =>
        int.Parse(platform.AsSpan(platform.LastIndexOf('_') + 1), CultureInfo.InvariantCulture) - 1;

    private void TakeProp(int slot, float2 position)
    {
        if (m_System!.Hand?.Take(slot, position) is not { } pointer)
            return;
        ReplacePointer(pointer);
        _curIndex = slot;
        _pointerCancelCallBack = PutPropBack;
        CombatConsole!.SelectProp(slot);
    }

    /// <summary>Tells which skill the card brings next.</summary>
    private void ShowPropSkill()
    {
        var card = m_System!.Hand!.Slots[_curIndex];
        if (card != null && Context.FindComponent<CardDataManager>(true)!.GetSkillInfoWithLevel(card.Id, card.Count + 1) is { } skill)
            UIHelper.Show(Context, UIDefines.PropUpgradeSkillInfo, skill);
    }

    /// <summary>The card returns to its platform, if it is still there.</summary>
    private void PutPropBack()
    {
        CombatConsole?.SetPropStatus(_curIndex, m_System!.Hand!.Slots[_curIndex] != null, default);
        CombatConsole?.UnselectProp(_curIndex);
        UIHelper.Hide(Context, UIDefines.PropUpgradeSkillInfo);
        _curIndex = -1;
    }

    /// <summary>Under the finger and a little above the platform, in that one's space.</summary>
    private float3 FindHeldPlace(float2 position)
    {
        var platform = CombatConsole!.Platforms[_curIndex];
        var sight = CameraManager.Instance!.Camera.RayThrough(position);
        return platform.ToLocal(CombatUtility.RayHit(sight, platform.Position.Y + HoldHeight));
    }

    /// <summary>Takes something up in place of what the player aims, or nothing.</summary>
    private void ReplacePointer(ISelectionPointer? pointer)
    {
        var cancelled = _pointerCancelCallBack;
        _pointerCallBack = null;
        _pointerCancelCallBack = null;
        _pointer = pointer;
        cancelled?.Invoke();
    }

    private void CancelPointer()
    {
        if (_pointer != null)
            _pointer.Status = SelectionPointerStatus.Cancel;
        LeaveHero();
        ReplacePointer(null);
    }

    /// <summary>Lets it happen here.</summary>
    private void FinishPointer(float2 position)
    {
        if (_pointer == null)
            return;
        m_System!.Input!.SetPointer(position);
        if (_pointerCallBack is { } use)
            use(position);
        else
            _pointer.Status = SelectionPointerStatus.Finished;
        LeaveHero();
        ReplacePointer(null);
    }

    private void LeaveHero()
    {
        m_System!.HeroSelect(m_heroEntity, false);
        m_heroEntity = Entity.Null;
    }
}
