using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

/// <summary>Finds out where a shot, or whoever goes there, meets a target that moves on.</summary>
public static unsafe class TargetPrediction
{
    /// <summary>Slower targets count as standing.</summary>
    private const float Standing = 0.1f;

    /// <param name="position">From where.</param>
    /// <param name="target">Where the target is now.</param>
    /// <param name="velocity">Null for a target that never moves.</param>
    /// <param name="leadValue">The speed of the shot, or the seconds that it takes.</param>
    /// <param name="fixedTimeLead">Whether it is the seconds.</param>
    /// <param name="path">The path that the target follows, or null.</param>
    /// <param name="time">Seconds until they meet.</param>
    /// <param name="predicted">Where they meet.</param>
    /// <returns>False if they never do.</returns>
    public static bool PredictIntersection(float3 position, float3 target, Velocity* velocity, float leadValue, bool fixedTimeLead,
        VertexPathRefComponent* path, out float time, out float3 predicted)
    {
        time = 0;
        predicted = target;
        if (velocity == null || !(velocity->Value.W >= Standing))
            return true;
        if (fixedTimeLead)
        {
            time = leadValue;
            predicted = target + velocity->Vector * leadValue;
        }
        else if (!AimAlgorithm(position, target, velocity->Vector, leadValue, out time, out predicted))
        {
            return false;
        }
        if (path != null && !path->Iterator.IsNull && !path->Ref.IsNull)
            predicted = path->Ref.MoveFromCurrent(target, path->Iterator, Mathematics.Length(predicted - target));
        return float.IsFinite(Mathematics.Dot(predicted, predicted));
    }

    /// <summary>The first moment in which a shot of this speed can be where the target is.</summary>
    public static bool AimAlgorithm(float3 position, float3 target, float3 velocity, float speed, out float time, out float3 point)
    {
        time = 0;
        point = default;
        // a t² + 2 b t + c = 0, solved so that equal speeds, where a is 0, need no case of their own.
        var offset = target - position;
        var a = Mathematics.Dot(velocity, velocity) - speed * speed;
        var b = Mathematics.Dot(offset, velocity);
        var c = Mathematics.Dot(offset, offset);
        var root = MathF.Sqrt(b * b - a * c);
        var first = b > 0 ? (b + root) / -a : c / (root - b);
        if (!(first > 0 && float.IsFinite(first)))
            return false;
        time = first;
        point = target + velocity * first;
        return true;
    }
}
