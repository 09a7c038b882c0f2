using Engine.Canvas;
using Engine.Entities;
using Engine.Maths;
using Engine.Objects;
using Framework.Ai;
using Framework.Ui;
using Framework.World;

namespace Game.Modes;

/// <summary>
/// Points at something until the player touches the screen. Fails where there is nothing to point at. A fight stands still meanwhile, so
/// that nobody loses it by reading.
/// </summary>
public abstract class Hint : PointingTask
{
    /// <summary>How far from the sides of the window something must be to be pointed at.</summary>
    private const float Margin = 90;

    private CombatWorld? _stopped;

    protected Hint()
    {
        NoticeFollow = DownContinue = true;
        ClickableArea = ClickableAreaType.Any;
        NoticeSize.Value = new(440, 80);
        DelayClickable.Value = 0.3f;
    }

    /// <summary>The part of the window, in the space of its canvas, in which things can be pointed at.</summary>
    protected static Rect Sight
    {
        get
        {
            var window = UiRoot.Instance!.RootCanvas.RectTransform.Rect;
            return new(window.X + Margin, window.Y + Margin, window.Width - 2 * Margin, window.Height - 2 * Margin);
        }
    }

    public override void OnEnd()
    {
        _stopped?.Resume();
        _stopped = null;
        base.OnEnd();
    }

    /// <summary>Finds what to point at. Returns whether there is something.</summary>
    protected abstract bool Aim(in BehaviorCall call, UiNoviceMaskInfo info);

    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        var isFighting = call.World?.GetEcsSystem<CombatMapMainSystem>() is { Status: CombatStatus.Combat };
        if (!IsAsked)
        {
            var info = MakeInfo();
            // While a fight stands still the player is reading something else.
            if (isFighting && call.World!.PlaySpeed == 0 || !Aim(call, info))
                return TaskReturn.Failure;
            Show(call.SceneNode!, info);
        }
        if (isFighting && _stopped == null && Screen != null)
        {
            _stopped = call.World!;
            _stopped.Stop();
        }
        return WaitForEnd();
    }
}

/// <summary>Points at an element that has a key of its own, while it is shown.</summary>
public class PointAtElement : Hint
{
    /// <summary>By how much the hole in the mask is larger than the element.</summary>
    private const float Frame = 16;

    public string Key = "";

    protected override bool Aim(in BehaviorCall call, UiNoviceMaskInfo info)
    {
        info.From = new() { Key = Key, SizeOffset = new(Frame) };
        return IsUniqueUIActive.IsActive(Key);
    }
}

/// <summary>Points at the first unit or building of some kinds. Buildings are left out on which the work is further, or less far.</summary>
public unsafe class PointAtUnit : Hint
{
    public int[] Kinds = [];
    public ConstructionStateType State;

    /// <summary>Units above its foot.</summary>
    public float Height = 2;

    public float2 Size = new(220, 200);

    protected override bool Aim(in BehaviorCall call, UiNoviceMaskInfo info)
    {
        foreach (var kind in Kinds)
        {
            if (Find(call, kind) is not { } place)
                continue;
            info.From = new() { SizeOffset = Size, PosOffset = WorldPositionToCanvasPosNod.See(place + new float3(0, Height, 0)) };
            return true;
        }
        return false;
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
    private const float Size = 130, SecondsOnTheWay = 1.6f;

    public int PropId;

    /// <summary>Where it would stand best.</summary>
    public float3 Place;

    protected override bool Aim(in BehaviorCall call, UiNoviceMaskInfo info)
    {
        if (call.World?.GetEcsSystem<CombatMapMainSystem>() is not { Hand: { } hand, Input: { } input })
            return false;
        var root = UiRoot.Instance!;
        var sight = Sight;
        var console = ScreenSpace.ToLocal(root.RootCanvas.RectTransform, input.ReservedArea.Max, root.UiCamera).Y;
        sight = new(sight.X, console, sight.Width, sight.Max.Y - console);
        var slot = hand.Slots.ToList().FindIndex(card => card?.Id == PropId);
        if (slot < 0 || hand.FindPlace(slot, Place, place => sight.Contains(WorldPositionToCanvasPosNod.See(place))) is not { } found)
            return false;
        info.From = new() { Key = $"console/slot{slot + 1}" };
        // A star can be given from anywhere, also if its unit is out of sight.
        info.To = new()
        {
            SizeOffset = new(Size),
            PosOffset = float2.Clamp(WorldPositionToCanvasPosNod.See(found), sight.Min, sight.Max),
            Shape = 1,
        };
        info.Duration = SecondsOnTheWay;
        info.IsLoop = true;
        info.Flags |= UiNoviceMaskFlags.HandleFollow;
        return true;
    }
}
