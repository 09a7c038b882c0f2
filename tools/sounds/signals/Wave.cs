namespace Tools.Sounds;

/// <summary>Samples of one or two channels.</summary>
public sealed class Wave
{
    public readonly float[] L;
    public readonly float[] R;
    public int N => L.Length;
    public bool Mono => ReferenceEquals(L, R);

    /// <summary>Makes everything louder by so many dB.</summary>
    public void Amplify(double db)
    {
        var gain = (float)Units.Db(db);
        for (var i = 0; i < N; i++)
        {
            L[i] *= gain;
            if (!Mono)
                R[i] *= gain;
        }
    }

    public Wave(int n, bool mono = false)
    {
        L = new float[n];
        R = mono ? L : new float[n];
    }

    public Wave(float[] mono)
    {
        L = mono;
        R = mono;
    }

    public Wave(float[] l, float[] r)
    {
        L = l;
        R = r;
    }
}
