using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>What all instances of one asset have in common.</summary>
public sealed class InstancingAppearanceTemplate
{
    /// <summary>The numbers of the baked parts on which the points lie; -1 for those that lie on none.</summary>
    private readonly int[] _parts = new int[(int)DummyId.MAX];

    public InstancingAppearanceTemplate(AppearanceAsset asset, InstancingRendererManager manager)
    {
        _asset = asset;
        Array.Fill(_parts, -1);
        if (asset is not { Crowd: { Baked: { } model } crowd, _skinningAnimator.Null: false })
        {
            Renderers = [.. asset.Meshes.Select(part =>
                Create(manager, part.Mesh!, part.SharedMaterial!, part.ShadowCasting, part.ReceivesShadows, part.GameObject.Layer, part.Transform.LocalToWorld))];
            return;
        }
        Model = model;
        Renderers = [Create(manager, model.Mesh, Palette.Shared.CrowdMaterial, ShadowCasting.On, true, asset.GameObject.Layer, float4x4.Identity)];
        if (asset.dummys is not Dummies points)
            return;
        // What hangs on one that turns is taken along.
        var joints = points.RotationAxises.Select(axis => axis.Joint).Where(joint => joint != null).ToHashSet();
        Joints = [.. joints.Where(joint => !HasAncestor(joint!, joints)).Select(joint => FindPart(crowd, joint)).Where(part => part >= 0)];
        for (var id = DummyId.ROOT; id < DummyId.MAX; id++)
            _parts[(int)id] = FindPart(crowd, points.GetTransform(id));
    }

    public AppearanceAsset _asset { get; }
    public int Key => _asset.Key;

    /// <summary>For a baked model one, else one for each mesh.</summary>
    public InstancingEntity[] Renderers { get; }

    public BakedModel? Model { get; }

    /// <summary>The parts that turn to where the instance faces.</summary>
    public int[] Joints { get; } = [];

    public InstancingAppearance CreateInstance() => new(this);

    public int FindPart(DummyId id) => _parts[(int)id];

    private static InstancingEntity Create(
        InstancingRendererManager manager, Mesh mesh, Material material, ShadowCasting casting, bool receives, int layer, in float4x4 place) =>
        InstancingCreator.Create(manager.GetRenderer(mesh, material, casting, receives, layer), material, place);

    private static bool HasAncestor(Transform joint, HashSet<Transform?> joints)
    {
        for (var above = joint.Parent; above != null; above = above.Parent)
        {
            if (joints.Contains(above))
                return true;
        }
        return false;
    }

    private static int FindPart(MovingModel model, Transform? place)
    {
        var part = -1;
        for (; part < 0 && place != null; place = place.Parent)
            part = Array.IndexOf(model.Parts, place);
        return part;
    }
}

/// <summary>An appearance without objects of its own: one of many that are drawn together. Its root answers for the points that it lacks.</summary>
public sealed class InstancingAppearance : AbstractAppearance, IDummies, IDummy
{
    private readonly InstancingAppearanceTemplate _template;
    private readonly DynamicDummiesInstance? _dummies;
    private readonly ModelPose? _pose;
    private float3 _stood;
    private bool _aims;
    private int _changes;
    private int _posedIn = -1;

    internal InstancingAppearance(InstancingAppearanceTemplate template)
    {
        _template = template;
        (Key, Name) = (template.Key, template._asset.Name);
        Renderers = Array.ConvertAll(template.Renderers, part => part.Clone());
        _dummies = template._asset.dummys switch
        {
            DynamicDummies baked => new(baked),
            Dummies live => new(live),
            _ => null,
        };
        if (template._asset._skinningAnimator is { Null: false } animator)
        {
            Animator = new();
            Animator.Initialize(animator.Clips, animator.Controller);
        }
        if (template.Model != null)
            _pose = new(template.Model);
    }

    /// <summary>Its parts, with colours of their own.</summary>
    public InstancingEntity[] Renderers { get; }

    public SkinningAnimatorRuntime? Animator { get; }

    /// <summary>The moment of its clips at which it starts, from 0 to 1, so that a crowd isn't in step.</summary>
    public float Phase { get; set; }

    /// <summary>Under which number this frame's draws find its pose.</summary>
    public int ShownFrame { get; private set; }

    public override string Name { get; set; }
    public override IDummies Dummies => this;
    public DummyId DummyId => DummyId.ROOT;

    public IDummy this[DummyId id]
    {
        get
        {
            if (_dummies?[id] is not DynamicDummy dummy)
                return this;
            if (dummy.Version != _dummies.Version || dummy.Visible != Visible)
                Bring(dummy);
            return dummy;
        }
    }

    public override void Start()
    {
        Visible = true;
        Animator?.Restart(Phase);
    }

    public override void Stop() => Visible = false;

    public override void Reset()
    {
        base.Reset();
        Animator?.Reset();
    }

    public override void SetAppearanceSpeed(float speed)
    {
        if (Animator != null)
            Animator.Speed = speed;
    }

    public override void SetAppearanceVariant(AppearanceVariants? variants)
    {
        if (variants is { Count: > 0 })
            Log.Error("Instancing Appearance doesn't support variant");
    }

    /// <summary>Null, and an error, where there is no such part or it has no such look.</summary>
    public T? GetRenderer<T>(int index) where T : InstancingEntity
    {
        if ((uint)index >= (uint)Renderers.Length)
        {
            Log.Error("Can't get Renderer at {0}", index);
            return null;
        }
        if (Renderers[index] is T entity)
            return entity;
        Log.Error("{0} is not type of {1}", Renderers[index], typeof(T));
        return null;
    }

    /// <summary>Takes the pose of this moment. It is drawn from then on, until the next one is taken.</summary>
    public void Pose()
    {
        if (_pose == null || Animator == null)
            return;
        if (_changes != Animator.Changes)
        {
            _changes = Animator.Changes;
            // What wasn't seen has nothing to fade from.
            if (_posedIn >= GameTime.Frame - 1)
                _pose.BeginFade();
        }
        _posedIn = GameTime.Frame;
        var moment = Animator.Moment;
        _pose.Show(moment.From, moment.To, moment.Part, Animator.Fade);
        if (_aims)
        {
            var turn = Mathematics.Multiply(Mathematics.Inverse(Rotation), Facing);
            foreach (var joint in _template.Joints)
                _pose.Turn(joint, turn);
        }
        ShownFrame = _pose.Place();
    }

    protected override void OnTransformUpdated(AppearanceOptions mask)
    {
        base.OnTransformUpdated(mask);
        _aims = (mask & AppearanceOptions.HeadRotation) != 0;
        // Larger ones take longer steps.
        if (Lived > 0)
            Animator?.Walk(float3.Distance(Position with { Y = 0 }, _stood with { Y = 0 }) / MathF.Max(Scale.Z, 0.01f));
        _stood = Position;
        if (_dummies == null)
            return;
        _dummies.Version++;
        for (var id = DummyId.ROOT; id < DummyId.MAX; id++)
        {
            if (_dummies[id] is DynamicDummy dummy)
                Bring(dummy);
        }
    }

    private void Bring(DynamicDummy dummy)
    {
        if (_pose != null && _template.FindPart(dummy.DummyId) is var part and >= 0)
            dummy.Update(Position, Rotation, Scale, _dummies!.Version, Visible, _pose[part]);
        else
            dummy.Update(Position, Rotation, Scale, _dummies!.Version, Visible);
    }
}
