/*
 * Holds one float array per channel; a mono wave has the same array on both sides, which is what
 * Mono tests.
 */
namespace Tools.Sounds;

/// <summary>Samples of one or two channels.</summary>
public sealed class Wave
{
    public readonly float[] Left;
    public readonly float[] Right;
    public int Length => Left.Length;
    public bool Mono => ReferenceEquals(Left, Right);

    /// <summary>Makes everything louder by so many dB.</summary>
    public void Amplify(double db)
    {
        var gain = (float)Units.Gain(db);
        for (var i = 0; i < Length; i++)
        {
            Left[i] *= gain;
            // Without this test a mono wave would get the gain twice.
            if (!Mono)
                Right[i] *= gain;
        }
    }

    public Wave(int n, bool mono = false)
    {
        Left = new float[n];
        Right = mono ? Left : new float[n];
    }

    public Wave(float[] mono)
    {
        // The array is kept, not copied, so changes to the wave show in it.
        Left = mono;
        Right = mono;
    }

    public Wave(float[] left, float[] right)
    {
        Left = left;
        Right = right;
    }
}
