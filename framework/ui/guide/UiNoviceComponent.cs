using Engine.Canvas;
using Engine.Input;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;

namespace Framework.Ui;

/// <summary>
/// Shows where the guide points: a mask with a hole, a hand, and a notice with an arrow. The hole goes with the element that it frames,
/// and all of it keeps its place when the window changes.
/// </summary>
public class UiNoviceComponent : UiComponent
{
    /// <summary>Seconds from which on the hole is seen to move.</summary>
    private const float MIN_DURATION = 0.02f;

    /// <summary>Seconds for which a touch puts the guide away that doesn't end it.</summary>
    private const float HidingTime = 1;

    /// <summary>How far a notice that finds its own place stays from the sides.</summary>
    private const float Margin = 32;

    /// <summary>How far the hand reaches into the frame of an element at which it points from the side.</summary>
    private const float Reach = 20;

    // How far the arrow's picture reaches into the edges of the notice.
    private const float ArrowBelow = -9.5f, ArrowAbove = 12.5f, ArrowBeside = 12.6f;

    public UiMaskImage MaskRect = null!;
    public RectTransform? Handle;
    public RectTransform? Notice;

    /// <summary>Belongs to the notice, and points down as it is drawn.</summary>
    public RectTransform? NoticeArrow;

    public Label? Text;
    public Label? TipText;
    public GameObject? AnyContinue;
    public GameObject? ClickLimit;

    /// <summary>The sides from which the hand can point at an element, the best first, and how it is turned there.</summary>
    private static readonly (float2 Side, float Degrees)[] HandSides =
        [(float2.UnitX, 90), (-float2.UnitX, 270), (-float2.UnitY, 0), (float2.UnitY, 180)];

    private readonly List<UiBehaviour> _others = [];
    private UiNoviceMaskInfo? _info;

    /// <summary>When the guide began to point at this, and when the hole set out last.</summary>
    private float _timeAfterRefresh, _departure;

    private Rect _fromRect, _toRect;
    private float _fromShape, _toShape;

    /// <summary>Seconds for which the guide is still put away.</summary>
    private float _tempHiding;

    /// <summary>The panel's area for which everything was placed.</summary>
    private Rect _room;

    /// <summary>What the guide points at. An equal one changes nothing.</summary>
    public UiNoviceMaskInfo? Info
    {
        get => _info;
        set
        {
            if (Equals(_info, value))
                return;
            _info = value;
            if (value != null)
                Refresh(value);
        }
    }

    private bool Moves => _info!.Duration > MIN_DURATION && _info.To != null;

    /// <summary>The hole at one end of its way, in the panel's own space, and its shape.</summary>
    public Rect CalculateRect(Rect panel, UiNoviceMaskInfo.MaskTransform end, out float shape)
    {
        shape = end.Shape;
        if (end.Key == UiNoviceMaskInfo.MaskTransform.Old)
        {
            shape = MaskRect.Shape;
            return MaskRect.InnerRect;
        }
        var (corner, size) = UniqueObjectQuery.Instance.GetComponent<RectTransform>(end.Key, out var thing)
            && EngineUtility.CalculateRelativeRect(RectTransform, thing) is var area
            ? (area.Min - end.SizeOffset / 2, area.Size + end.SizeOffset)
            : (panel.Min + end.Anchor * panel.Size + end.PosOffset - end.SizeOffset / 2, end.SizeOffset);
        return new(corner.X, corner.Y, size.X, size.Y);
    }

    /// <summary>Whether the guide points at this point of the screen.</summary>
    public bool PointsAt(float2 point) => _fromRect.Contains(ScreenSpace.ToLocal(RectTransform, point));

    protected override void OnFrame()
    {
        if (_tempHiding > 0)
        {
            _tempHiding -= GameTime.Delta;
            ShowParts(_tempHiding <= 0);
        }
        if (_info == null)
            return;
        if (IsMisplaced(_info))
        {
            Ui?.Close();
            return;
        }
        Follow(_info);
        var elapsed = GameTime.Time - _departure;
        if (_info.HasFlags(UiNoviceMaskFlags.ShowMask) && Moves)
            MoveHole(_info, elapsed);
        if (elapsed > _info.Duration + _info.Rest && _info.IsLoop)
            _departure = GameTime.Time;
        if (GameTime.Time - _timeAfterRefresh > _info.DelayClickable)
            WatchTouch(_info);
    }

    private void Refresh(UiNoviceMaskInfo info)
    {
        _tempHiding = 0;
        _timeAfterRefresh = _departure = GameTime.Time;
        _room = RectTransform.Rect;
        // Without a place there is nothing to touch, and so nothing to keep touches from.
        MaskRect.ClickableArea = info.From == null ? ClickableAreaType.Any : info.ClickableArea;
        MaskRect.Clickable = info.DelayClickable < MIN_DURATION;
        _fromRect = info.From == null ? new(_room.Center.X, _room.Center.Y, 0, 0) : CalculateRect(_room, info.From, out _fromShape);
        _toRect = _fromRect;
        _toShape = _fromShape;
        if (Moves)
            _toRect = CalculateRect(_room, info.To!, out _toShape);
        MaskRect.InnerRect = _fromRect;
        MaskRect.Shape = info.From?.Shape ?? 0;
        if (info.HasFlags(UiNoviceMaskFlags.ShowNotice) && Text != null && TipText != null)
        {
            Text.Text = info.Notice ?? "";
            TipText.Text = info.HasFlags(UiNoviceMaskFlags.ShowAnyContinue) ? "点击任意地方继续" : "点击继续";
            if (Notice != null)
            {
                Notice.SizeDelta = info.NoticeSize;
                LayoutPass.RebuildNow(Notice);
            }
        }
        ShowParts(true);
        ClickLimit?.SetActive(info.HasFlags(UiNoviceMaskFlags.ClickLimit));
        PlaceParts(info);
        if (Handle != null && info.HasFlags(UiNoviceMaskFlags.ShowHandle))
            PlayHand(Handle, !(info.HasFlags(UiNoviceMaskFlags.HandleFollow) && Moves));
    }

    private void ShowParts(bool shown)
    {
        Handle?.GameObject.SetActive(shown && _info!.HasFlags(UiNoviceMaskFlags.ShowHandle));
        MaskRect.Visible = shown && _info!.From != null && _info.HasFlags(UiNoviceMaskFlags.ShowMask);
        Notice?.GameObject.SetActive(shown && _info!.HasFlags(UiNoviceMaskFlags.ShowNotice));
        AnyContinue?.SetActive(shown && _info!.HasFlags(UiNoviceMaskFlags.ShowAnyContinue));
    }

    private static void PlayHand(RectTransform hand, bool isPlaying)
    {
        var animations = new List<UiTweenComponent>();
        hand.GameObject.GetComponentsInChildren(animations);
        foreach (var animation in animations)
        {
            if (isPlaying)
                animation.Play(null);
            else
                animation.Stop();
        }
    }

    /// <summary>
    /// A place that was worked out for another window is none in this one. Whoever has opened the panel can find it anew.
    /// </summary>
    private bool IsMisplaced(UiNoviceMaskInfo info)
    {
        return RectTransform.Rect.Size != _room.Size && (IsWorkedOut(info.From) || Moves && IsWorkedOut(info.To));

        static bool IsWorkedOut(UiNoviceMaskInfo.MaskTransform? end) =>
            end != null && string.IsNullOrEmpty(end.Key) && end.PosOffset != default;
    }

    /// <summary>Elements move, and so do all of them with the window.</summary>
    private void Follow(UiNoviceMaskInfo info)
    {
        var room = RectTransform.Rect;
        var from = Find(info.From, _fromRect);
        if (Moves)
            _toRect = Find(info.To, _toRect);
        if (from == _fromRect && room == _room)
            return;
        _room = room;
        _fromRect = from;
        if (!Moves)
            MaskRect.InnerRect = _toRect = from;
        PlaceParts(info);

        Rect Find(UiNoviceMaskInfo.MaskTransform? end, Rect last) =>
            end == null || end.Key == UiNoviceMaskInfo.MaskTransform.Old ? last : CalculateRect(room, end, out _);
    }

    private void PlaceParts(UiNoviceMaskInfo info)
    {
        if (Notice != null && info.HasFlags(UiNoviceMaskFlags.ShowNotice))
        {
            if (info.HasFlags(UiNoviceMaskFlags.NoticeFollow))
                PlaceNoticeByHole(Notice, info);
            else
                PlaceNotice(Notice, info);
        }
        if (Handle != null && info.HasFlags(UiNoviceMaskFlags.ShowHandle))
            PlaceHand(Handle, info);
    }

    /// <summary>
    /// Above the hole, or below where there is no room, and beside the way of a moving hand. Near the sides only the arrow stays over the
    /// hole.
    /// </summary>
    private void PlaceNoticeByHole(RectTransform notice, UiNoviceMaskInfo info)
    {
        var arrow = NoticeArrow?.Rect.Height ?? 0;
        var isBelow = _fromRect.Max.Y > _room.Max.Y - info.NoticeSize.Y - arrow;
        var distance = arrow + _fromRect.Height / 2 + info.NoticeSize.Y / 2;
        var side = MathF.Max(0, (_room.Width - notice.Rect.Width) / 2 - Margin);
        var x = Math.Clamp(_fromRect.Center.X, _room.Center.X - side, _room.Center.X + side);
        var place = new float2(x, _fromRect.Center.Y + (isBelow ? -distance : distance));
        if (Moves && Handle != null
            && FindPlaceBesideWay(place, (notice.Rect.Size + Handle.Rect.Size) / 2, side) is var beside && beside != place.X)
        {
            notice.AnchoredPosition = place with { X = beside };
            PointArrow(beside > place.X ? ArrowDir.Left : ArrowDir.Right, default);
            return;
        }
        notice.AnchoredPosition = place;
        PointArrow(isBelow ? ArrowDir.Up : ArrowDir.Down, new(_fromRect.Center.X - x, 0));
    }

    /// <summary>How far to the right a notice has to be so that the moving hand doesn't run over its words.</summary>
    /// <param name="place">Where it would be otherwise.</param>
    /// <param name="distance">The distance between the middles of hand and notice at which they touch.</param>
    /// <param name="side">How far it can be from the middle of the panel.</param>
    private float FindPlaceBesideWay(float2 place, float2 distance, float side)
    {
        var (start, way) = (_fromRect.Center, _toRect.Center - _fromRect.Center);
        if (MathF.Abs(way.Y) < 1)
            return place.X;
        // The part of the way on which the hand is as high as the notice.
        var first = Math.Clamp((place.Y - distance.Y - start.Y) / way.Y, 0, 1);
        var last = Math.Clamp((place.Y + distance.Y - start.Y) / way.Y, 0, 1);
        if (first == last)
            return place.X;
        var (one, other) = (start.X + way.X * first, start.X + way.X * last);
        var (left, right) = (MathF.Min(one, other) - distance.X, MathF.Max(one, other) + distance.X);
        var isLeftFree = left >= _room.Center.X - side;
        var isRightFree = right <= _room.Center.X + side;
        if (!isLeftFree && !isRightFree)
            return place.X;
        return isLeftFree && (!isRightFree || place.X - left <= right - place.X) ? left : right;
    }

    private void PlaceNotice(RectTransform notice, UiNoviceMaskInfo info)
    {
        notice.AnchorMin = notice.AnchorMax = info.NoticeAnchor;
        notice.AnchoredPosition = _fromRect.Center + info.NoticePosition;
        PointArrow(info.ArrowPointDir, info.NoticeArrowPos);
    }

    /// <param name="side">The side of the notice.</param>
    /// <param name="offset">The distance from the middle of that side.</param>
    private void PointArrow(ArrowDir side, float2 offset)
    {
        if (NoticeArrow == null)
            return;
        var (degrees, anchor, place) = side switch
        {
            ArrowDir.Down => (0f, new float2(0.5f, 0), new float2(offset.X, ArrowBelow)),
            ArrowDir.Up => (180, new(0.5f, 1), new(offset.X, ArrowAbove)),
            ArrowDir.Left => (-90, new(0, 0.5f), new(-ArrowBeside, offset.Y)),
            _ => (90, new(1, 0.5f), new(ArrowBeside, offset.Y)),
        };
        NoticeArrow.AnchorMin = NoticeArrow.AnchorMax = anchor;
        NoticeArrow.Rotation = Mathematics.FromEuler(new(0, 0, degrees));
        NoticeArrow.AnchoredPosition = place;
    }

    /// <summary>
    /// A hand that moves has its finger in the middle, and turns at the right and the upper edge, so that it stays in sight.
    /// </summary>
    private void PlaceHand(RectTransform hand, UiNoviceMaskInfo info)
    {
        var hole = MaskRect.InnerRect;
        if (!Moves)
        {
            PlaceHandBeside(hand, hole);
            return;
        }
        var point = hand.AnchoredPosition = hole.Center;
        var isRight = point.X > _room.Max.X - hand.Rect.Width / 2;
        var isHigh = point.Y > _room.Max.Y - hand.Rect.Height / 2;
        Turn(hand, (isRight, isHigh) switch { (true, true) => 180, (true, _) => 270, (_, true) => 90, _ => 0 });
    }

    /// <summary>
    /// The hand lies where it covers neither words nor buttons. Where they are on all sides, it lies on a large element itself, above its
    /// words, or else on what is at the right.
    /// </summary>
    private void PlaceHandBeside(RectTransform hand, Rect hole)
    {
        var length = hand.Rect.Width - Reach;
        FindOthers(hole);
        foreach (var (side, degrees) in HandSides)
        {
            var edge = hole.Center + side * hole.Size / 2;
            var corner = edge + (side - float2.One) * length / 2;
            if (!IsFree(new(corner.X, corner.Y, length, length)))
                continue;
            hand.AnchoredPosition = edge - side * Reach;
            Turn(hand, degrees);
            return;
        }
        hand.AnchoredPosition = new(hole.Max.X - (hole.Width > 3 * length ? length : Reach), hole.Center.Y + hole.Height / 4);
        Turn(hand, 90);
    }

    /// <summary>Finds the words and buttons on the screen, without the pointed one and what lies behind it.</summary>
    private void FindOthers(Rect hole)
    {
        _others.Clear();
        UiRoot.Instance?.GameObject.GetComponentsInChildren(_others);
        _others.RemoveAll(thing => thing is not (Selectable or Label { Text.Length: > 0 }) || AreaOf(thing).Contains(hole.Center));
    }

    private bool IsFree(Rect place)
    {
        if (!_room.Contains(place.Min) || !_room.Contains(place.Max))
            return false;
        foreach (var thing in _others)
        {
            var area = AreaOf(thing);
            if (area.Min.X < place.Max.X && area.Max.X > place.Min.X && area.Min.Y < place.Max.Y && area.Max.Y > place.Min.Y)
                return false;
        }
        return true;
    }

    private Rect AreaOf(UiBehaviour thing) => EngineUtility.CalculateRelativeRect(RectTransform, thing.RectTransform);

    private static void Turn(RectTransform part, float degrees) => part.LocalRotation = Mathematics.FromEuler(new(0, 0, degrees));

    private void MoveHole(UiNoviceMaskInfo info, float elapsed)
    {
        var part = MathF.Min(1, elapsed / info.Duration);
        var (corner, size) = (float2.Lerp(_fromRect.Min, _toRect.Min, part), float2.Lerp(_fromRect.Size, _toRect.Size, part));
        MaskRect.InnerRect = new(corner.X, corner.Y, size.X, size.Y);
        MaskRect.Shape = _fromShape + part * (_toShape - _fromShape);
        if (Handle != null && info.HasFlags(UiNoviceMaskFlags.ShowHandle | UiNoviceMaskFlags.HandleFollow))
            PlaceHand(Handle, info);
    }

    private void WatchTouch(UiNoviceMaskInfo info)
    {
        // A touch of this frame has met the mask as it was.
        if (!MaskRect.Clickable)
        {
            MaskRect.Clickable = true;
            return;
        }
        if (Touches.All is not [.., { Phase: TouchPhase.Began } touch] || MaskRect.IsHit(touch.Position))
            return;
        if (info.HasFlags(UiNoviceMaskFlags.DownContinue))
            Ui?.Close();
        else
        {
            _tempHiding = HidingTime;
            ShowParts(false);
        }
    }
}
