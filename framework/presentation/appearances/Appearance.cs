using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The visible form of a body or an effect. Whoever moves it needn't know how it is drawn.</summary>
public interface IAppearance : IReset
{
    /// <summary>The id of the appearance's asset.</summary>
    int Key { get; }
    float3 Position { get; }
    Quaternion Rotation { get; }
    float3 Scale { get; }

    /// <summary>The seconds for which the appearance has been updated.</summary>
    float Lived { get; }
    bool Visible { get; set; }

    /// <summary>Whether another model is seen in its place. What is mounted on it is seen all the same.</summary>
    bool IsCovered { get; set; }

    /// <summary>Whether the model itself is seen.</summary>
    bool IsSeen { get; }
    IDummies? Dummies { get; }
    void Start();
    void Stop();
    void Update(float delta, float3 position, Quaternion rotation, float3 scale, Quaternion facing, AppearanceOptions mask);
    void SetAppearanceSpeed(float speed);
    void Clear();
    void SetAppearanceVariant(AppearanceVariants? variants);
    string Name { get; set; }
}

public abstract class AbstractAppearance : IAppearance
{
    private bool _visible = true;
    private bool _isCovered;

    public int Key { get; protected init; }
    public float3 Position { get; private set; }
    public Quaternion Rotation { get; private set; } = Quaternion.Identity;

    /// <summary>The rotation of the head or weapon.</summary>
    public Quaternion Facing { get; private set; } = Quaternion.Identity;
    public float3 Scale { get; private set; } = float3.One;
    public float Lived { get; private set; }

    public bool Visible
    {
        get => _visible;
        set
        {
            if (_visible == value)
                return;
            _visible = value;
            OnVisibleUpdated();
        }
    }

    public bool IsCovered
    {
        get => _isCovered;
        set
        {
            if (_isCovered == value)
                return;
            _isCovered = value;
            OnVisibleUpdated();
        }
    }

    public bool IsSeen => _visible && !_isCovered;

    public abstract IDummies? Dummies { get; }
    public abstract string Name { get; set; }

    public abstract void Start();
    public abstract void Stop();

    /// <summary>Moves the appearance. Values that are followed only once are applied in the first update after a reset.</summary>
    public void Update(float delta, float3 position, Quaternion rotation, float3 scale, Quaternion facing, AppearanceOptions mask)
    {
        Position = position;
        Rotation = rotation;
        Scale = scale;
        Facing = facing;
        var isFirst = Lived <= 0;
        OnTransformUpdated(isFirst ? mask | FindOnce(mask) : mask);
        if (isFirst)
            Clear();
        Lived += delta;
    }

    public virtual void Reset() => Lived = 0;

    public virtual void Clear() { }

    public abstract void SetAppearanceVariant(AppearanceVariants? variants);

    public virtual void SetAppearanceSpeed(float speed) { }

    protected virtual void OnTransformUpdated(AppearanceOptions mask) { }

    protected virtual void OnVisibleUpdated() { }

    private static AppearanceOptions FindOnce(AppearanceOptions mask)
    {
        var once = default(AppearanceOptions);
        if ((mask & AppearanceOptions.OnlyOncePosition) != 0)
            once |= AppearanceOptions.Position;
        if ((mask & AppearanceOptions.OnlyOnceRotation) != 0)
            once |= AppearanceOptions.Rotation;
        if ((mask & AppearanceOptions.OnlyOnceScale) != 0)
            once |= AppearanceOptions.Scale;
        if ((mask & AppearanceOptions.OnlyOnceHeadRotation) != 0)
            once |= AppearanceOptions.HeadRotation;
        return once;
    }
}

/// <summary>The common sets of values that an appearance follows.</summary>
public static class AppearanceMaskDefine
{
    public const AppearanceOptions FX = AppearanceOptions.FX;
    public const AppearanceOptions FXMap = AppearanceOptions.FXMap;
    public const AppearanceOptions Role = AppearanceOptions.Role;
    public const AppearanceOptions Equipment = AppearanceOptions.Equipment;

    /// <summary>Whether any of these options is set.</summary>
    public static bool Has(AppearanceOptions options, AppearanceOptions value) => (options & value) != 0;
}
