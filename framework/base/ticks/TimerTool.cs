using Engine.Machine;

namespace Framework.Base;

public static class TimerTool
{
    private const int Minute = 60;
    private const int Hour = 60 * Minute;
    private const int Day = 24 * Hour;

    private const int UnitSize = 26;

    /// <summary>Whole seconds since 1970 in UTC, rounded.</summary>
    public static long GetNowTimeStamp() =>
        (long)Math.Round((GameTime.Clock.UtcNow - DateTime.UnixEpoch).TotalSeconds, MidpointRounding.ToEven);

    public static string GetTimeDesc(int frame, int tickRate) => GetTimeDesc((float)frame / tickRate, UnitSize);

    /// <summary>A remaining time as rich text in its two largest units, whose signs have the given size.</summary>
    public static string GetTimeDesc(float time, int size)
    {
        var t = (int)MathF.Ceiling(time);
        return t switch
        {
            >= Day => $"{t / Day}<size={size}>天</size> {t % Day / Hour}<size={size}>时</size>",
            >= Hour => $"{t / Hour}<size={size}>时</size> {t % Hour / Minute}<size={size}>分</size>",
            >= Minute => $"{t / Minute}<size={size}>分</size> {t % Minute}<size={size}>秒</size>",
            _ => $"{t}<size={size}>秒</size>",
        };
    }
}
