using Engine.Maths;

namespace Framework.World;

/// <summary>The alternating rests and walks of a unit, in frames of its age.</summary>
public struct AiMotionPeriod
{
    private const int ShortestWalk = 30;

    public int Duration;
    public int Rest;

    /// <summary>By how many frames a walk may be longer or shorter.</summary>
    public int DurationFloat;
    public int RestFloat;
    public int _PeriodEnd;
    public int _PeriodRest;

    public AiMotionPeriod(int duration, int durationFloat, int rest, int restFloat)
    {
        Duration = Math.Max(duration, ShortestWalk);
        Rest = Math.Max(rest, 0);
        DurationFloat = Math.Min(durationFloat, duration);
        RestFloat = Math.Min(restFloat, rest);
    }

    /// <summary>1 while it walks, 0 while it rests.</summary>
    public float Update(ref XorShift random, int frame)
    {
        if (_PeriodEnd < frame)
        {
            _PeriodRest = frame + Rest + Spread(ref random, RestFloat);
            _PeriodEnd = _PeriodRest + Duration + Spread(ref random, DurationFloat);
        }
        return frame < _PeriodRest ? 0 : 1;
    }

    public void Reset()
    {
        _PeriodEnd = 0;
        _PeriodRest = 0;
    }

    /// <summary>A random offset. Without a spread no random number is drawn.</summary>
    internal static int Spread(ref XorShift random, int spread) => spread > 0 ? random.Next(-spread, spread) : 0;
}

/// <summary>The rests of a unit between its walks across tiles, and its progress on the way.</summary>
public struct AiTilePeriod
{
    public int Rest;
    public int RestVariate;

    /// <summary>The tiles that the unit may walk on.</summary>
    public TileLayerMask PeriodTileLayerMask;

    /// <summary>The age at which the rest ends.</summary>
    public int _PeriodRest;
    public int CurIndex;
    public int EndIndex;
    public float3 PeriodTargetPos;

    public AiTilePeriod(int rest, int restVariate, TileLayerMask mask)
    {
        Rest = Math.Max(rest, 0);
        RestVariate = Math.Min(restVariate, rest);
        PeriodTileLayerMask = mask;
        Reset();
    }

    public readonly bool IsEnd => CurIndex >= EndIndex;

    public int ToNext() => IsEnd ? CurIndex : ++CurIndex;

    public void StartRest(int age, ref XorShift random) => _PeriodRest = age + Rest + AiMotionPeriod.Spread(ref random, RestVariate);

    /// <summary>1 while it walks, 0 while it rests.</summary>
    public readonly float Update(int age) => age < _PeriodRest ? 0 : 1;

    public void Reset()
    {
        _PeriodRest = 0;
        CurIndex = 0;
        EndIndex = 0;
        PeriodTargetPos = new(float.NaN);
    }
}
