using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

/// <summary>Predicts where a shot or a walking unit meets a moving target.</summary>
public static unsafe class TargetPrediction
{
    /// <summary>The speed below which a target counts as standing.</summary>
    private const float Standing = 0.1f;

    /// <param name="position">The start of the shot.</param>
    /// <param name="target">The current position of the target.</param>
    /// <param name="velocity">The velocity of the target; null if it never moves.</param>
    /// <param name="leadValue">The speed of the shot, or its flight time in seconds.</param>
    /// <param name="fixedTimeLead">Whether the value is the flight time.</param>
    /// <param name="path">The path that the target follows, or null.</param>
    /// <param name="time">The seconds until the meeting.</param>
    /// <param name="predicted">The point of the meeting.</param>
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

    /// <summary>Finds the earliest meeting of a shot with this speed and a target with a constant velocity.</summary>
    public static bool AimAlgorithm(float3 position, float3 target, float3 velocity, float speed, out float time, out float3 point)
    {
        time = 0;
        point = default;
        // This solves a t² + 2 b t + c = 0 in a form that also works for equal speeds, where a is 0.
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
