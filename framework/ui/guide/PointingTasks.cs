/*
 * Turns the fields of a tree's task into a UiNoviceMaskInfo and opens the guide panel with it
 * through ShowScreenTask. The tasks that point at elements show the panel in OnStart and
 * afterwards wait for its end or let it go; the one for an entity does everything in OnNodeUpdate.
 * Each opening needs an info of its own, because ShowScreenTask recognises its screen by that very
 * object.
 */
using Engine.Entities;
using Framework.Actions;
using Framework.Ai;
using Framework.Base;
using Framework.World;

namespace Framework.Ui;

// How the guide's trees point at things. The settings are those of UiNoviceMaskInfo.

/// <summary>Opens the panel that points.</summary>
public abstract class PointingTask : ShowScreenTask
{
    internal const string Panel = "NewGuidePanel";

    public string GuideText = "";
    public SharedVector2 NoticePosition = new();
    public SharedVector2 NoticeSize = new() { Value = new(400, 300) };
    public ArrowDir Dir = ArrowDir.Down;
    public SharedVector2 NoticeArrowPos = new();
    public bool ShowMask = true;
    public bool ShowHandle = true;
    /// <summary>
    /// When set, the panel places notice and arrow by the hole itself, and NoticePosition, Dir and
    /// NoticeArrowPos have no effect.
    /// </summary>
    public bool NoticeFollow;
    public bool DownContinue;
    /// <summary>
    /// With OnlyMask a touch gets through inside the hole alone, and only after DelayClickable
    /// seconds; until then the mask takes every touch.
    /// </summary>
    public ClickableAreaType ClickableArea = ClickableAreaType.OnlyMask;
    public SharedFloat DelayClickable = new() { Value = 0.5f };

    public override void OnStart() => NoviceGuideBehaviorManager.SetInputEnabled(true);

    /// <summary>
    /// Reads the shared values now, so later changes to them don't reach an open panel. An empty
    /// GuideText leaves out the whole notice.
    /// </summary>
    protected UiNoviceMaskInfo MakeInfo() => new()
    {
        Notice = GuideText,
        NoticePosition = NoticePosition.Value,
        NoticeSize = NoticeSize.Value,
        ArrowPointDir = Dir,
        NoticeArrowPos = NoticeArrowPos.Value,
        Flags = (ShowMask ? UiNoviceMaskFlags.ShowMask : 0) | (ShowHandle ? UiNoviceMaskFlags.ShowHandle : 0)
            | (NoticeFollow ? UiNoviceMaskFlags.NoticeFollow : 0) | (DownContinue ? UiNoviceMaskFlags.DownContinue : 0)
            | (GuideText.Length > 0 ? UiNoviceMaskFlags.ShowNotice : 0),
        ClickableArea = ClickableArea,
        DelayClickable = DelayClickable.Value,
    };

    protected void Show(RunnableNode scene, UiNoviceMaskInfo info) => Show(
        scene, UIKey.GetKey(Panel) ?? throw new InvalidOperationException($"There is no screen {Panel}."), info);
}

/// <summary>Points from one element to another.</summary>
public class ShowNoviceGuideHandleUIToUI : PointingTask
{
    /// <summary>Whether the task waits until the player has closed the panel.</summary>
    public bool StillRunning = true;

    public SharedString FromTransformKey = new();
    public SharedFloat FromTransformShape = new();
    public SharedString ToTransformKey = new();
    public SharedFloat ToTransformShape = new();
    /// <summary>
    /// Seconds from From to To. Up to 0.02 the hole doesn't move and stays at From.
    /// </summary>
    public SharedFloat Duration = new();
    public bool IsLoop;
    public bool HandleFollow;
    public bool ClickLimit;

    public override void OnStart()
    {
        base.OnStart();
        var info = MakeInfo();
        info.From = new() { Key = FromTransformKey.Value, Shape = FromTransformShape.Value };
        info.To = new() { Key = ToTransformKey.Value, Shape = ToTransformShape.Value };
        info.Duration = Duration.Value;
        info.IsLoop = IsLoop;
        info.Flags |= (HandleFollow ? UiNoviceMaskFlags.HandleFollow : 0) | (ClickLimit ? UiNoviceMaskFlags.ClickLimit : 0);
        // Comes after From and To are set, which overrides fill in further, and before the panel
        // gets the info.
        Complete(info);
        Show(RequireContext().SceneNode!, info);
    }

    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        // Screen is null until the panel is visible, so even a task that doesn't wait runs on till
        // then, and WaitForEnd retries an opening that another panel held up.
        if (StillRunning || Screen == null)
            return WaitForEnd();
        // Without this, OnEnd would close the panel as soon as the task succeeds.
        LetStay();
        return TaskReturn.Success;
    }

    protected virtual void Complete(UiNoviceMaskInfo info) { }
}

/// <summary>Points from one place to another, each of which may be an element.</summary>
public class ShowNoviceGuideHandleUI : ShowNoviceGuideHandleUIToUI
{
    public SharedVector2 FromTransformAnchor = new() { Value = new(0.5f) };
    /// <summary>
    /// Added to a found element's size, half on each side: 100 wide with 20 becomes 120. Without an
    /// element it is the whole size, and only then do anchor and position offset count.
    /// </summary>
    public SharedVector2 FromTransformSizeOffset = new();
    public SharedVector2 FromTransformPosOffset = new();
    public SharedVector2 ToTransformAnchor = new() { Value = new(0.5f) };
    public SharedVector2 ToTransformSizeOffset = new();
    public SharedVector2 ToTransformPosOffset = new();
    public SharedVector2 NoticeAnchor = new() { Value = new(0.5f) };

    protected override void Complete(UiNoviceMaskInfo info)
    {
        info.NoticeAnchor = NoticeAnchor.Value;
        (info.From!.Anchor, info.From.SizeOffset, info.From.PosOffset) =
            (FromTransformAnchor.Value, FromTransformSizeOffset.Value, FromTransformPosOffset.Value);
        (info.To!.Anchor, info.To.SizeOffset, info.To.PosOffset) =
            (ToTransformAnchor.Value, ToTransformSizeOffset.Value, ToTransformPosOffset.Value);
    }
}

/// <summary>Points at somebody in the world, and doesn't wait.</summary>
public unsafe class ShowNoviceGuideHandleUIWithEntity : PointingTask
{
    /// <summary>
    /// Compared with a squared length, so sizes below about 0.003 count as none.
    /// </summary>
    private const float NoSize = 0.00001f;

    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    /// <summary>
    /// Moves the point in world space before it is projected; unused when the hole is taken from
    /// the body.
    /// </summary>
    public SharedVector3 EntityPosOffset = new();

    /// <summary>The size of the hole. Without one it is as large as the body.</summary>
    public SharedVector2 FromTransformSizeOffset = new();

    public SharedFloat FromTransformShape = new();

    public ShowNoviceGuideHandleUIWithEntity() => DelayClickable.Value = 2;

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        var entity = call.Native.GetEntity(Entity);
        var place = entity == null ? null : call.Native.Accessor.GetTranslation(entity, safety: true);
        if (place == null)
            return TaskReturn.Failure;
        var info = MakeInfo();
        // May be null, and then the panel shows no mask and lets touches through.
        info.From = FindHole(call.Native.Accessor, entity, place->Value);
        Show(call.SceneNode!, info);
        LetStay();
        return TaskReturn.Success;
    }

    private UiNoviceMaskInfo.MaskTransform? FindHole(EntityAccessor accessor, EntityNode* entity, float3 place)
    {
        var size = FromTransformSizeOffset.Value;
        var middle = WorldPositionToCanvasPosNod.See(place + EntityPosOffset.Value);
        if (size.LengthSquared() < NoSize)
        {
            var body = accessor.Get<MiniPhysicsBody>(entity, safety: true);
            var rotation = accessor.GetRotation(entity, safety: true);
            var scale = accessor.Get<Scale>(entity, safety: true);
            if (body == null || rotation == null || scale == null)
                return null;
            middle = WorldPositionToCanvasPosNod.See(body->Shape.Center(place, rotation->Value, scale->Value));
            // A square, twice as high as the way from the body's middle to its bottom on the
            // canvas: 300 and 220 give 160 by 160.
            size = new(2 * (middle.Y - WorldPositionToCanvasPosNod.See(body->Shape.Bottom(place, rotation->Value, scale->Value)).Y));
        }
        return new() { Key = "", SizeOffset = size, PosOffset = middle, Shape = FromTransformShape.Value };
    }
}
