using Engine.Memory;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>An effect that reaches from one point to another.</summary>
public interface IFXLinked
{
    void Link(IDummy? start, IDummy? end);
}

/// <summary>A visible effect, at a point of a body or at a fixed position. Other things can be mounted on it.</summary>
public class FXBody : AbstractBody, IDummy, IReset
{
    private float3 _position;
    private Quaternion _rotation = Quaternion.Identity;
    private float3 _scale = float3.One;

    /// <summary>The body that the effect belongs to, or null.</summary>
    public ActorBody? Context { get; set; }

    /// <summary>The point that the effect follows; null for a fixed position.</summary>
    public IDummy? Mount { get; private set; }

    /// <summary>The world's time when the effect was started or renewed.</summary>
    public float Birth { get; private set; }

    /// <summary>The duration in seconds.</summary>
    public float SurvivalTime { get; set; }
    public IAppearance Appearance { get; set; } = null!;

    /// <summary>The number that keeps the effect from being shown twice at one point; 0 if several are allowed.</summary>
    public long LimitId { get; set; }
    public AppearanceOptions Options { get; set; }

    /// <summary>The number of steps that show the effect besides the first one.</summary>
    public int Sharing { get; set; }

    public virtual DummyId DummyId => DummyId.ROOT;
    public virtual float3 Position { get => Mount?.Position ?? _position; set => _position = value; }
    public virtual Quaternion Rotation { get => Mount?.Rotation ?? _rotation; set => _rotation = value; }
    public virtual float3 Scale { get => Mount?.Scale ?? _scale; set => _scale = value; }
    public virtual bool Visible { get; set; }

    private bool IsSeen => Visible && Mount is not { Visible: false } && PassesContext;

    private bool PassesContext
    {
        get
        {
            var isDead = Context != null && (Context.Native.Status & (uint)ActorStatusMask.Dead) != 0;
            if ((Options & AppearanceOptions.NeedContextAlive) != 0)
                return Context != null && !isDead;
            return (Options & AppearanceOptions.NeedContextDead) == 0 || isDead;
        }
    }

    public virtual void Start(IDummy? mount, float time, float duration, float speed, AppearanceVariants? variants)
    {
        Mount = mount;
        PlaySpeed = 1;
        Birth = time;
        SurvivalTime = duration;
        Visible = true;
        Appearance.SetAppearanceVariant(variants);
        Appearance.Start();
        Update(0, speed);
    }

    /// <param name="delta">The seconds since the last update; effects only ask whether they are 0, which restarts them.</param>
    /// <param name="speed">The speed of the world.</param>
    public virtual void Update(float delta, float speed)
    {
        Appearance.Visible = IsSeen;
        Appearance.SetAppearanceSpeed((Options & AppearanceOptions.IgnorePlaySpeed) != 0 ? 1 : PlaySpeed * speed);
        Appearance.Update(delta, Position, Rotation, Scale, Quaternion.Identity, Options);
        if (delta == 0)
            Appearance.Clear();
    }

    public void Stop() => Appearance.Stop();

    /// <summary>Restarts the duration of the effect.</summary>
    public void Renew(float time, int instance)
    {
        Birth = time;
        InstanceId = instance;
    }

    public virtual void Reset()
    {
        Context = null;
        Mount = null;
        Appearance = null!;
        LimitId = 0;
        Options = 0;
        Sharing = 0;
        _position = default;
        _rotation = Quaternion.Identity;
        _scale = float3.One;
    }
}

/// <summary>An effect that reaches from one point to another.</summary>
public class FXLinked : FXBody
{
    /// <summary>Where the other end was last.</summary>
    private readonly StaticDummy _end = new(DummyId.ROOT, default, Quaternion.Identity, float3.One);
    private VersionedIndex _target;

    /// <summary>The point at the other end.</summary>
    public IDummy? Link { get; set; }

    /// <summary>The body that this point belongs to, or null.</summary>
    public ActorBody? Target { get; set; }

    public override void Start(IDummy? mount, float time, float duration, float speed, AppearanceVariants? variants)
    {
        _target = Target?.Index ?? default;
        Connect(mount);
        base.Start(mount, time, duration, speed, variants);
    }

    public override void Update(float delta, float speed)
    {
        if (Target != null && Target.Index != _target)
        {
            // The model of a body that is gone, and with it the point, is lent to the next one.
            Target = null;
            Link = _end;
            Connect(Mount);
        }
        else if (Target != null && Link != null)
            _end.Reset(Link.Position, Link.Rotation, Link.Scale);
        base.Update(delta, speed);
    }

    public override void Reset()
    {
        base.Reset();
        Link = null;
        Target = null;
    }

    private void Connect(IDummy? mount)
    {
        var linked = Appearance as IFXLinked ?? (Appearance as CommonAppearance)?.Asset.GetComponent<IFXLinked>();
        linked?.Link(mount, Link);
    }
}
