/*
 * Carries one note, with dice for its variations, into a rendered Wave.
 */
namespace Tools.Sounds;

public readonly record struct Tone(double Sec, double Midi, double Vel)
{
    public double Hz => Units.Hz(Midi);
}

public delegate Wave Instrument(Tone e, Dice r);

public readonly record struct Mode(double Ratio, double Amp, double T60);
