using System.Runtime.InteropServices;
using Engine.Canvas;
using Engine.Objects;

namespace Game.Screens;

/// <summary>
/// Finds places for the signs over the city's buildings, where they are seen whole. Each frame begins with the panels, and the signs follow
/// one after the other.
/// </summary>
/// <param name="space">The area in which the signs lie. It is as large as the window.</param>
public sealed class SignPlaces(RectTransform space)
{
    /// <summary>The least distance between a time and another sign, and between any sign and the edge of the window.</summary>
    private const float Gap = 8;

    /// <summary>Signs whose distance is smaller than the least one by no more than this are far enough from each other.</summary>
    private const float Touching = 0.01f;

    /// <summary>How far above its place a sign begins: there its arrow stands.</summary>
    private const float ArrowHeight = 20;

    /// <summary>How far to the side a sign may move: where it doesn't reach the sign of a neighbour yet.</summary>
    private const float Farthest = 16;

    /// <summary>The areas of the panels, and then of the signs and stars.</summary>
    private readonly List<Rect> _taken = [];

    private int _panelCount;

    /// <summary>The area of the catalogue or of the information about a building, while it is open.</summary>
    private Rect _openSheet;

    public void BeginFrame()
    {
        _taken.Clear();
        _panelCount = 0;
        _openSheet = default;
    }

    /// <summary>Keeps a panel free, under which a sign couldn't be read. Its area is empty while it isn't shown.</summary>
    public Rect TakePanel(RectTransform panel)
    {
        if (!panel.GameObject.IsActiveInHierarchy)
            return default;
        var low = ScreenSpace.ToLocal(space, ScreenSpace.ToScreen(panel, panel.Rect.Min));
        var size = ScreenSpace.ToLocal(space, ScreenSpace.ToScreen(panel, panel.Rect.Max)) - low;
        var area = new Rect(low.X, low.Y, size.X, size.Y);
        _taken.Add(area);
        _panelCount = _taken.Count;
        return area;
    }

    /// <summary>Keeps an open sheet free, and leaves the buildings behind it without signs.</summary>
    public void TakeSheet(RectTransform sheet) => _openSheet = TakePanel(sheet);

    /// <summary>Keeps the star over a finished building free of times.</summary>
    public void TakeStar(float3 middle, float radius) => _taken.Add(new(middle.X - radius, middle.Y - radius, 2 * radius, 2 * radius));

    /// <summary>
    /// Takes a place where a sign is seen whole: over its building, or a little beside where the window ends or a panel lies. Null if it
    /// would be too far.
    /// </summary>
    /// <param name="top">The place over the building.</param>
    /// <param name="size">The size of the sign.</param>
    /// <param name="isTime">Whether it also leaves other signs free, however far it has to go for that.</param>
    public float3? Take(float3 top, float2 size, bool isTime = false)
    {
        var window = space.Rect;
        if (!window.Contains(new(top.X, top.Y)) || _openSheet.Contains(new(top.X, top.Y)))
            return null;
        window = new(window.X + Gap, window.Y + Gap, window.Width - 2 * Gap, window.Height - 2 * Gap);
        var place = top;
        place.X = Math.Clamp(place.X, window.Min.X + size.X / 2, window.Max.X - size.X / 2);
        place.Y = Math.Min(place.Y, window.Max.Y - size.Y - ArrowHeight);
        var taken = CollectionsMarshal.AsSpan(_taken)[..(isTime ? _taken.Count : _panelCount)];
        var found = FindRoom(taken, window, place, size, 1);
        if (isTime && AreaAt(found, size).Max.Y > window.Max.Y)
            found = FindRoom(taken, window, place, size, -1);
        var isNear = isTime || Math.Abs(found.X - top.X) <= Farthest && Math.Abs(found.Y - top.Y) <= size.Y;
        var area = AreaAt(found, size);
        if (!(isNear && area.Min.Y >= window.Min.Y && area.Max.Y <= window.Max.Y))
            return null;
        _taken.Add(area);
        return found;
    }

    /// <summary>The area of a sign that stands over a place.</summary>
    private static Rect AreaAt(float3 place, float2 size) => new(place.X - size.X / 2, place.Y + ArrowHeight, size.X, size.Y);

    /// <summary>Moves a sign as little as needed to leave these areas free: once to the side, and else up or down.</summary>
    /// <param name="taken">The areas that are taken.</param>
    /// <param name="window">The window, whose sides the sign doesn't leave.</param>
    /// <param name="place">The place over the building.</param>
    /// <param name="size">The size of the sign.</param>
    /// <param name="way">Where it goes when it has been moved up or down before: 1 for upwards. -1 is for downwards only.</param>
    private static float3 FindRoom(ReadOnlySpan<Rect> taken, Rect window, float3 place, float2 size, int way)
    {
        var isAside = false;
        var isMoved = way < 0;
        for (var i = 0; i < taken.Length; i++)
        {
            var (own, other) = (AreaAt(place, size), taken[i]);
            var (away, room) = (own.Center - other.Center, (own.Size + other.Size) / 2 + new float2(Gap));
            var (x, y) = (room.X - Math.Abs(away.X), room.Y - Math.Abs(away.Y));
            if (!(x > Touching && y > Touching))
                continue;
            var beside = place.X + MathF.CopySign(x, away.X);
            if (!isAside && x < y && beside >= window.Min.X + size.X / 2 && beside <= window.Max.X - size.X / 2)
            {
                place.X = beside;
                isAside = true;
            }
            else
            {
                // One that has been moved before could go to and fro between two others.
                place.Y += (isMoved ? way : MathF.CopySign(1, away.Y)) * room.Y - away.Y;
                isMoved = true;
            }
            i = -1;
        }
        return place;
    }
}
