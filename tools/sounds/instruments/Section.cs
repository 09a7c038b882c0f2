namespace Tools.Sounds;

/// <summary>Settings of a section of bowed, blown or sung voices built on detuned band-limited saws.</summary>
public sealed record Section
{
    public int Voices = 6;
    public double Detune = 8;
    public double Attack = .4;
    public double Release = .9;
    public double Cut = 1500;
    public double Key = .5;
    public double VelCut = 1;
    public double EnvCut = .5;
    public double Vibrato = 5;
    public double VibratoHz = 5.2;
    public double VibratoDelay = .5;
    public double Scoop;
    public double Width = .8;
    public double Breath = .02;
    public double Drive;
    public double Accent;
    public double AccentMs = 90;
    public double Swell;
    public double Resonance = .6;
    public double[] Formant = [];
    public double FormantMix;
    public double Sub;

    /// <summary>How much one player stands before the section.</summary>
    public double Solo;
}
