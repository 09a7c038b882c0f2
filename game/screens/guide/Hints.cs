using Engine.Canvas;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;
using Framework.Ai;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// Points at something until the player touches the screen. Fails where there is nothing to point at. A fight stands still meanwhile, so
/// that nobody loses it by reading. Whoever taps it away and does something else is left alone for a while, each time for longer.
/// </summary>
public abstract class Hint : PointingTask
{
    /// <summary>The seconds for which a hint stays away after the first tap. Each further one doubles them.</summary>
    private const float FirstRest = 8;

    /// <summary>The seconds within which a touch was still meant for something else, and after which the unread hint comes again.</summary>
    private const float UnreadTime = 0.3f, UnreadRest = 1;

    /// <summary>By how much the hole in the mask is larger than an element, and than one that no touch shall reach.</summary>
    private const float Frame = 16, GuardedFrame = 40;

    /// <summary>The seconds for which advice to wait can be read, and within which another tap belongs to the one before.</summary>
    private const float ReadingTime = 6, QuickTapTime = 0.5f;

    private CombatWorld? _stopped;

    /// <summary>The size of the window in which the hint came up. In another one it has to find its place anew.</summary>
    private float2 _room;

    private UiNoviceMaskInfo.MaskTransform _target = null!;
    private float _rest = FirstRest;
    private float _restEnd;
    private float _shownTime;

    /// <summary>When advice to wait ends after a touch that its mask has refused; infinite before that.</summary>
    private float _refusalEnd;

    protected Hint()
    {
        NoticeFollow = DownContinue = true;
        ClickableArea = ClickableAreaType.Any;
        NoticeSize.Value = new(440, 80);
        DelayClickable.Value = 0;
    }

    protected static RectTransform Window => UiRoot.Instance!.RootCanvas.RectTransform;

    public override void OnEnd()
    {
        _stopped?.Resume(this);
        _stopped = null;
        base.OnEnd();
    }

    /// <summary>The part of the window in which things can be pointed at.</summary>
    /// <param name="margin">The distance of that part from the sides of the window.</param>
    protected static Rect FindSight(float margin)
    {
        var window = Window.Rect;
        return new(window.X + margin, window.Y + margin, window.Width - 2 * margin, window.Height - 2 * margin);
    }

    /// <summary>Aims at an element that has a key of its own. Fails while it isn't shown.</summary>
    protected static TaskReturn AimAt(string key, UiNoviceMaskInfo info)
    {
        info.From = new() { Key = key, SizeOffset = new(info.ClickableArea == ClickableAreaType.ExceptMask ? GuardedFrame : Frame) };
        return IsUniqueUIActive.IsActive(key) ? TaskReturn.Success : TaskReturn.Failure;
    }

    /// <summary>Finds what to point at. Fails if there is nothing, and runs while it isn't in sight yet.</summary>
    protected abstract TaskReturn Aim(in BehaviorCall call, UiNoviceMaskInfo info);

    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        var isFighting = call.World?.FindSystem<CombatMapMainSystem>() is { Status: CombatStatus.Combat };
        if (!IsAsked)
        {
            // It counts as shown, so that no other one comes in its place.
            if (GameTime.Time < _restEnd)
                return TaskReturn.Success;
            // While a fight stands still, the player is reading something else. A second hint would come up under the tap that ends
            // the first one, and take it.
            if (isFighting && !call.World!.IsRunning || UIHelper.IsShow(call.SceneNode!, UIDefines.NewGuidePanel))
                return TaskReturn.Failure;
            // Whoever reads a description goes on with a tap, which a hint that comes up under it would take.
            if (Touches.Count > 0 || UIHelper.IsShow(call.SceneNode!, UIDefines.CommonIntroducePanel))
                return TaskReturn.Running;
            var info = MakeInfo();
            var answer = Aim(call, info);
            if (answer == TaskReturn.Failure || IsCovered(call.SceneNode!, info.From!))
                return TaskReturn.Failure;
            if (answer == TaskReturn.Running)
                return answer;
            Show(call.SceneNode!, info);
            _target = info.From!;
            _room = Window.Rect.Size;
            _shownTime = 0;
            _refusalEnd = float.PositiveInfinity;
        }
        else if (Screen is { } panel && IsCovered(call.SceneNode!, _target))
        {
            // What has opened by itself is read first. The hint counts as not seen, since nobody has tapped it away.
            panel.Close();
            _room = default;
        }
        if (ClickableArea == ClickableAreaType.ExceptMask)
            EndAdvice();
        if (isFighting && _stopped == null && Screen != null)
        {
            _stopped = call.World!;
            _stopped.Stop(this);
        }
        if (Screen != null)
            _shownTime += GameTime.Delta;
        var end = WaitForEnd();
        if (end != TaskReturn.Success || _room != Window.Rect.Size)
            return end;
        var isUnread = _shownTime < UnreadTime;
        _restEnd = GameTime.Time + (isUnread ? UnreadRest : _rest);
        if (!isUnread)
            _rest *= 2;
        return end;
    }

    /// <summary>
    /// Ends advice to wait, whose target the mask keeps from touches: after a refused touch, once no quick tap can follow it to the target,
    /// and else when it has been read. Whoever waits as he was told would see the fight stand still.
    /// </summary>
    private void EndAdvice()
    {
        if (Touches.All is [.., { Phase: TouchPhase.Began }])
            _refusalEnd = GameTime.Time + QuickTapTime;
        if (_shownTime > ReadingTime || GameTime.Time > _refusalEnd)
            Screen?.Close();
    }

    /// <summary>
    /// Whether another screen covers the target, so that a touch wouldn't reach it, or the target's own screen has closed. For a place
    /// outside the window, the nearest edge is checked, where the place will come into view.
    /// </summary>
    private bool IsCovered(RunnableNode scene, UiNoviceMaskInfo.MaskTransform target)
    {
        if (target.Key is { Length: > 0 } key && !IsUniqueUIActive.IsActive(key))
            return true;
        var isElement = UniqueObjectQuery.Instance.GetComponent<RectTransform>(target.Key, out var element);
        var sight = FindSight(1);
        var point = isElement
            ? ScreenSpace.ToScreen(element!, element!.Rect.Center)
            : ScreenSpace.ToScreen(Window, float2.Clamp(target.PosOffset, sight.Min, sight.Max));
        var hit = FindScreen(UiEventSystem.FindHit(point)?.GameObject);
        // The hint's own screen, which takes all touches at first, doesn't count.
        return hit != (isElement ? FindScreen(element!.GameObject) : FindPage(scene)) && (Screen == null || hit != Screen.View?.Root);
    }

    private static GameObject? FindScreen(GameObject? part)
    {
        var view = part?.GetComponentInParent<UiViewComponent>();
        while (view is UiListitem or UiFixedMapitem)
            view = view.Transform.Parent?.GameObject.GetComponentInParent<UiViewComponent>();
        return view?.GameObject;
    }

    /// <summary>The screen through which the player touches the world.</summary>
    private static GameObject? FindPage(RunnableNode scene)
    {
        var window = UIHelper.GetWindow(scene, global: false)!;
        return window.HasName(UIDefines.CityMainUI.Name, out var page) || window.HasName(UIDefines.MainCombatUI.Name, out page)
            ? page.VM?.View?.Root : null;
    }
}

/// <summary>Points at an element that has a key of its own, while it is shown.</summary>
public class PointAtElement : Hint
{
    public string Key = "";

    protected override TaskReturn Aim(in BehaviorCall call, UiNoviceMaskInfo info) => AimAt(Key, info);
}

/// <summary>Points at a place in the world, and moves the view until it can be seen.</summary>
public abstract class PointAtPlace : Hint
{
    /// <summary>
    /// The least distance between the target and the sides of the window, and that from the upper side: over a building stands its sign,
    /// and over that lie the stocks.
    /// </summary>
    private const float Margin = 180, UpperMargin = 340;

    /// <summary>The part of the remaining way by which the view moves in a second, and the longest time for that in seconds.</summary>
    private const float Pace = 6, LongestMove = 1.5f;

    /// <summary>The seconds after which nobody reads the menu of a building any more that is still open.</summary>
    private const float MenuTime = 20;

    /// <summary>Where a building can also be touched, in units to the right of its middle and above it.</summary>
    private static readonly float2[] Spots = [default, new(-1.5f, 0), new(1.5f, 0), new(0, 1.5f), new(0, -1.5f)];

    /// <summary>The height above the foot of what stands there at which the hint points, in units.</summary>
    public float Height = 2;

    public float2 Size = new(220, 200);

    private float _moved;

    public override void OnStart()
    {
        base.OnStart();
        _moved = 0;
    }

    /// <summary>Aims at what stands on a place. Runs until that is in sight.</summary>
    protected TaskReturn AimAt(float3 place, UiNoviceMaskInfo info)
    {
        // Who places a building, has its menu open or reads about it isn't called away from it.
        var scene = RequireContext().SceneNode!;
        if (OpenScreens.Find(scene, UIDefines.CityBuildInfoMount.Name) != null
            || OpenScreens.Find(scene, UIDefines.CityBuildPanel.Name) != null
            || IsHandling(OpenScreens.Find(scene, UIDefines.CityMainUI.Name)?.VM as CityMainUIView))
            return TaskReturn.Failure;
        var middle = place + new float3(0, Height, 0);
        var seen = WorldPositionToCanvasPosNod.See(middle);
        info.From = new() { SizeOffset = Size, PosOffset = seen };
        if (!BringIntoSight(seen))
            return TaskReturn.Running;
        info.From.PosOffset = FindOpen(middle) ?? seen;
        return TaskReturn.Success;
    }

    /// <summary>Whether the player moves a building, or has opened the menu of one not long ago.</summary>
    private static bool IsHandling(CityMainUIView? city) =>
        city is { CurrentSelectIndex: not -1 } && (city.SelectionPointer != null || GameTime.Time - city.SelectTime < MenuTime);

    /// <summary>The spot nearest to the middle where no goods of another building take the touch.</summary>
    private static float2? FindOpen(float3 middle)
    {
        var right = CameraManager.Instance!.Camera.Transform.Right;
        foreach (var spot in Spots)
        {
            var seen = WorldPositionToCanvasPosNod.See(middle + right * spot.X + new float3(0, spot.Y, 0));
            var hit = UiEventSystem.FindHit(ScreenSpace.ToScreen(Window, seen));
            if (hit?.GameObject.GetComponentInParent<UiListitem>()?.business is not ShowSecondProductionItemBusiness)
                return seen;
        }
        return null;
    }

    /// <summary>Moves the view towards the target. True when it has arrived, or can't get any closer.</summary>
    private bool BringIntoSight(float2 seen)
    {
        var sight = FindSight(Margin);
        var way = float2.Clamp(seen, sight.Min, sight.Max - new float2(0, UpperMargin - Margin)) - seen;
        if (way.LengthSquared() < 1 || _moved > LongestMove)
            return true;
        _moved += GameTime.Delta;
        CameraManager.Instance!.MoveView(
            way * UiRoot.Instance!.RootCanvas.PixelsPerUnit * MathF.Min(1, Pace * GameTime.Delta), rangeLimit: true);
        return false;
    }
}

/// <summary>Points at the first unit or building of some kinds. Buildings in another state of construction are left out.</summary>
public unsafe class PointAtUnit : PointAtPlace
{
    public int[] Kinds = [];
    public ConstructionStateType State;

    protected override TaskReturn Aim(in BehaviorCall call, UiNoviceMaskInfo info)
    {
        foreach (var kind in Kinds)
        {
            if (Find(call, kind) is { } place)
                return AimAt(place, info);
        }
        return TaskReturn.Failure;
    }

    private float3? Find(in BehaviorCall call, int kind)
    {
        var nodes = call.Native.Context->Nodes;
        for (var i = 0; i < nodes.Max; i++)
        {
            if (!nodes.TryIterate(i, out var node, EntityRequireLevel.MustAlive) || node->Id != kind)
                continue;
            var work = call.Native.Accessor.Get<ConstructionState>(node, safety: true);
            if (work == null || work->StateType == State)
                return call.Native.Accessor.GetTranslation(node)->Value;
        }
        return null;
    }
}

/// <summary>Points from a card on the console to where the player can put it now: to its unit, or to a free tile in sight.</summary>
public class PointAtCard : Hint
{
    private const float Size = 130, Margin = 90, MoveSeconds = 1.6f, RestSeconds = 1;

    /// <summary>The height above its foot at which a tower is seen, also behind others, in units.</summary>
    private const float TowerHeight = 2;

    public int PropId;

    /// <summary>The preferred place for a new unit.</summary>
    public float3 Place;

    protected override TaskReturn Aim(in BehaviorCall call, UiNoviceMaskInfo info)
    {
        if (call.World?.FindSystem<CombatMapMainSystem>() is not { Hand: { } hand, Input: { } input })
            return TaskReturn.Failure;
        var sight = FindSight(Margin);
        var console = ScreenSpace.ToLocal(Window, input.ReservedArea.Max).Y;
        sight = new(sight.X, console, sight.Width, sight.Max.Y - console);
        var slot = hand.Slots.ToList().FindIndex(card => card?.Id == PropId);
        if (slot < 0 || hand.FindPlace(slot, Place, place => sight.Contains(WorldPositionToCanvasPosNod.See(place))) is not { } found)
            return TaskReturn.Failure;
        if (hand.Slots[slot]!.Upgrade)
            found.Y += TowerHeight;
        info.From = new() { Key = $"console/slot{slot + 1}" };
        // A card for an existing unit can be dropped anywhere, so the hand only points towards a unit that is out of sight.
        info.To = new()
        {
            SizeOffset = new(Size),
            PosOffset = float2.Clamp(WorldPositionToCanvasPosNod.See(found), sight.Min, sight.Max),
            Shape = 1,
        };
        info.Duration = MoveSeconds;
        info.Rest = RestSeconds;
        info.IsLoop = true;
        info.Flags |= UiNoviceMaskFlags.HandleFollow;
        return TaskReturn.Success;
    }
}
