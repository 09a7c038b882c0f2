using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The common data of all instances of one asset.</summary>
public sealed class InstancingAppearanceTemplate
{
    /// <summary>The index of the baked part for each point of the model, or -1.</summary>
    private readonly int[] _parts = new int[(int)DummyId.MAX];

    public InstancingAppearanceTemplate(AppearanceAsset asset, InstancingRendererManager manager)
    {
        _asset = asset;
        Array.Fill(_parts, -1);
        if (asset is not { Crowd: { Baked: { } model } crowd, _skinningAnimator.Null: false })
        {
            Renderers = [.. asset.Meshes.Select(part => Create(
                manager, part.Mesh!, part.SharedMaterial!, part.ShadowCasting, part.ReceivesShadows, part.GameObject.Layer,
                part.Transform.LocalToWorld))];
            return;
        }
        Model = model;
        var material = Palette.Shared.CrowdMaterial;
        var receives = asset.Meshes.All(part => part.ReceivesShadows);
        Renderers = [Create(manager, model.Mesh, material, ShadowCasting.On, receives, asset.GameObject.Layer, float4x4.Identity)];
        if (asset.dummys is not Dummies points)
            return;
        // Joints below another rotating joint are moved by that one.
        var joints = points.RotationAxises.Select(axis => axis.Joint).Where(joint => joint != null).ToHashSet();
        Joints = [.. joints.Where(joint => !HasAncestor(joint!, joints)).Select(joint => FindPart(crowd, joint)).Where(part => part >= 0)];
        for (var id = DummyId.ROOT; id < DummyId.MAX; id++)
            _parts[(int)id] = FindPart(crowd, points.GetTransform(id));
    }

    public AppearanceAsset _asset { get; }
    public int Key => _asset.Key;

    /// <summary>The renderers: one for a baked model, or else one for each mesh.</summary>
    public InstancingEntity[] Renderers { get; }

    public BakedModel? Model { get; }

    /// <summary>The parts that rotate towards the instance's facing.</summary>
    public int[] Joints { get; } = [];

    public InstancingAppearance CreateInstance() => new(this);

    public int FindPart(DummyId id) => _parts[(int)id];

    private static InstancingEntity Create(
        InstancingRendererManager manager, Mesh mesh, Material material, ShadowCasting casting, bool receives, int layer,
        in float4x4 place) =>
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

/// <summary>An appearance without game objects, which is drawn instanced. It stands in itself for points that the model lacks.</summary>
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
        Key = template.Key;
        Name = template._asset.Name;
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

    /// <summary>The parts of the instance, with their own colours.</summary>
    public InstancingEntity[] Renderers { get; }

    public SkinningAnimatorRuntime? Animator { get; }

    /// <summary>The start in the clips from 0 to 1, so that the instances of a crowd don't move in step.</summary>
    public float Phase { get; set; }

    /// <summary>The index at which the shader finds the pose in this frame.</summary>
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

    /// <summary>A part of the instance; null, with an error in the log, if it is missing or has another type.</summary>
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

    /// <summary>
    /// Takes over the colours that steps have given another one; null to look as it was made. Only baked models can, which have no colours
    /// of their own besides.
    /// </summary>
    public void TakeColours(InstancingAppearance? other)
    {
        if (_template.Model == null || other is { _template.Model: null })
            return;
        var own = (InstancingEntityStandard)Renderers[0];
        var look = (InstancingEntityStandard)(other?.Renderers ?? _template.Renderers)[0];
        (own.Color, own.Rim, own.EmissionColor) = (look.Color, look.Rim, look.EmissionColor);
    }

    /// <summary>Stores the current pose, which is drawn until the next call.</summary>
    public void Pose()
    {
        if (_pose == null || Animator == null)
            return;
        if (_changes != Animator.Changes)
        {
            _changes = Animator.Changes;
            // An instance that was invisible has no pose to fade from.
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
        // A larger unit takes longer steps.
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
