namespace Tools.Sounds;

/// <summary>The recipe of an effect.</summary>
/// <param name="Variants">How many recordings take turns.</param>
/// <param name="Loud">The loudness of its loudest tenth of a second, in LUFS.</param>
/// <param name="Make">Lays out the layers of one of its recordings.</param>
public sealed record Sound(int Variants, double Loud, Action<Patch, int> Make);
