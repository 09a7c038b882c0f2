using Engine.Drawing;

namespace Framework.Presentation;

/// <summary>Places for numbers that float up, where they don't cover others that are still being read.</summary>
internal sealed class NumberPlaces
{
    private const float ScreenHeight = 1080;

    /// <summary>The seconds for which a number can be read, until it has half faded.</summary>
    private const float ReadingTime = 0.65f;

    /// <summary>The height through which a number rises meanwhile, with its own, in heights of its letters.</summary>
    private const float Climb = 1.4f;

    /// <summary>The gap between neighbours in heights of their letters, without which 23 and 23 look like 2323.</summary>
    private const float Gap = 0.35f;

    /// <summary>How much wider the gap is on one line, where 105 and 12 look like 10512.</summary>
    private const float LineGap = 0.45f;

    /// <summary>Where a number goes, in its own sizes, if its place is taken: aside and half a line up first, and then higher.</summary>
    private static readonly float2[] Ways =
    [
        new(0, 0), new(1, 0.5f), new(-1, 0.5f), new(0, 1), new(1, 1.5f), new(-1, 1.5f), new(2, 0), new(-2, 0),
        new(0, 2), new(1, 2.5f), new(-1, 2.5f), new(2, 1), new(-2, 1),
    ];

    /// <summary>The numbers that can still be read, the oldest first.</summary>
    private readonly List<(float2 Middle, float2 Size, float Birth)> _taken = [];

    /// <summary>The free place that is nearest to the wanted one, or that itself where all is full.</summary>
    /// <param name="camera">The camera that sees the number.</param>
    /// <param name="wanted">The place in the world.</param>
    /// <param name="size">The size of the text in pixels, on a screen that is 1080 high.</param>
    /// <param name="now">The current time in seconds.</param>
    /// <param name="margin">The height below the upper edge of the screen that stays free, in the same pixels.</param>
    public float3 Take(Camera camera, float3 wanted, float2 size, float now, float margin = 0)
    {
        var old = 0;
        while (old < _taken.Count && now - _taken[old].Birth >= ReadingTime)
            old++;
        _taken.RemoveRange(0, old);
        var seen = camera.WorldToScreen(wanted);
        var scale = camera.PixelHeight / ScreenHeight;
        var room = new float2(size.X + Gap * size.Y, Climb * size.Y) * scale;
        var highest = seen.Y < camera.PixelHeight ? camera.PixelHeight - margin * scale - room.Y : seen.Y;
        var middle = new float2(seen.X, MathF.Min(seen.Y, highest));
        foreach (var way in Ways)
        {
            var place = middle + way * room;
            if (!IsFree(place, room))
                continue;
            _taken.Add((place, room, now));
            return place == new float2(seen.X, seen.Y) ? wanted : camera.ScreenToWorld(new(place, seen.Z));
        }
        return camera.ScreenToWorld(new(middle, seen.Z));
    }

    private bool IsFree(float2 place, float2 room)
    {
        foreach (var (middle, size, _) in _taken)
        {
            var gap = float2.Abs(place - middle) * 2;
            var letters = (room.Y + size.Y) / Climb;
            var width = room.X + size.X + (gap.Y < letters / 2 ? LineGap * letters : 0);
            // Neighbours that only touch each other can be read.
            if (gap.X < 0.99f * width && gap.Y < 0.99f * (room.Y + size.Y))
                return false;
        }
        return true;
    }
}
