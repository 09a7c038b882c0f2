/*
 * Each call moves Phase on by hz over the sample rate, wraps it at 1 and reads a ramp from -1 to 1
 * out of it, with Blep rounding off the jump.
 */
namespace Tools.Sounds;

/// <summary>Band-limited sawtooth and pulse (polynomial step correction).</summary>
public struct Saw
{
    public double Phase;

    private static double Blep(double t, double dt)
    {
        if (t < dt)
        {
            t /= dt;
            return t + t - t * t - 1;
        }
        if (t > 1 - dt)
        {
            t = (t - 1) / dt;
            return t * t + t + t + 1;
        }
        return 0;
    }

    public double Next(double hz)
    {
        var dt = hz / Units.Rate;
        Phase += dt;
        if (Phase >= 1)
            Phase -= 1;
        return 2 * Phase - 1 - Blep(Phase, dt);
    }

    public double Pulse(double hz, double w)
    {
        var dt = hz / Units.Rate;
        Phase += dt;
        if (Phase >= 1)
            Phase -= 1;
        // A pulse is the difference of two saws: with w = .25 it rests at -1.5 for the first
        // quarter of the cycle and at .5 afterwards, mean zero.
        var p2 = Phase + 1 - w;
        if (p2 >= 1)
            p2 -= 1;
        return (2 * Phase - 1 - Blep(Phase, dt)) - (2 * p2 - 1 - Blep(p2, dt));
    }
}
