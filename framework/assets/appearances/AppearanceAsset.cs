using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Motion;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>Names a template by its component.</summary>
public class AppearanceAssetReference(string guid = "") : AssetReference(guid)
{
    public static bool ValidateAsset(string path) => Path.GetExtension(path) is ".template" or ".model";
}

/// <summary>Marks the root of a template that is loaded as an asset of its own.</summary>
public class PrefabAsset : Behaviour, ISharedAsset
{
    public void Destroy() => Lifetime.Destroy(GameObject);
}

/// <summary>The model of a body or an effect, with the parts that move, and what a pool has to clean up.</summary>
public class AppearanceAsset : PrefabAsset, IIdentityData
{
    /// <summary>Marks the names of trails and particle systems that are not cleared.</summary>
    private const string Unclean = "_unclean";

    private const float SpeedStep = 0.02f;

    private readonly List<ParticleSystem> particles = [];
    private readonly List<Animator> animators = [];
    private readonly List<ClipPlayer> animations = [];
    private readonly List<TrailRenderer> trails = [];
    private readonly List<SkinnedMeshRenderer> skins = [];
    private readonly List<MeshRenderer> meshes = [];
    private readonly List<AppearanceVariable> _variables = [];

    /// <summary>What crowds neither draw nor run: all renderers but meshes, and scripts.</summary>
    private readonly List<Behaviour> _others = [];

    /// <summary>Which trails and particle systems are cleared: a bit for each.</summary>
    private int _trailsFlags, _particlesFlags;

    public virtual int Key { get; private set; }

    public DummiesBase? dummys { get; private set; }

    /// <summary>How the model moves in crowds; null where it has no clips.</summary>
    public SkinningAnimator? _skinningAnimator { get; private set; }

    /// <summary>The model as crowds draw it, in one piece.</summary>
    public MovingModel? Crowd { get; private set; }

    /// <summary>The effect that is played in place of a model.</summary>
    public Effect? Effect { get; private set; }

    /// <summary>The playing speed that was set last.</summary>
    public float PlaySpeed { get; private set; } = 1;

    public IReadOnlyList<MeshRenderer> Meshes => meshes;
    public IReadOnlyList<SkinnedMeshRenderer> Skins => skins;
    public IReadOnlyList<Animator> Animators => animators;
    public IReadOnlyList<AppearanceVariable> Variables => _variables;

    /// <summary>
    /// Whether many can be drawn in one go: it has nothing but meshes. The animator of a model with baked clips moves only its copies.
    /// </summary>
    public bool Sharable => _others.Count == 0 && (animators.Count == 0 || _skinningAnimator is { Null: false });

    /// <summary>Makes the appearance of a template, of a model that stands in a scene, or of an effect.</summary>
    public static AppearanceAsset Make(EngineObject asset)
    {
        var effect = asset as Effect;
        var template = effect == null ? (GameObject)asset : GameObject.CreateTemplate(effect.Name);
        if (template.GetComponent<MovingModel>() is { } moving)
            MovingAppearance.Complete(template, moving);
        var appearance = template.GetComponent<AppearanceAsset>() ?? template.AddComponent<AppearanceAsset>();
        appearance.Effect = effect;
        appearance.Rebuild();
        return appearance;
    }

    public virtual void SetKey(int key) => Key = key;

    public void Rebuild()
    {
        Find(particles);
        Find(animators);
        Find(animations);
        Find(trails);
        Find(skins);
        Find(meshes);
        Find(_variables);
        Find(_others);
        _others.RemoveAll(part => part is MeshRenderer or Animator or SkinningAnimator or DummiesBase or PrefabAsset or Collider);
        dummys = GetComponent<DummiesBase>();
        _skinningAnimator = GetComponent<SkinningAnimator>();
        Crowd = GetComponent<MovingModel>();
        (_trailsFlags, _particlesFlags) = (FindCleared(trails), FindCleared(particles));
    }

    public virtual AppearanceAsset Clone()
    {
        var clone = Lifetime.Instantiate(GameObject).GetComponent<AppearanceAsset>()!;
        Lifetime.KeepAcrossScenes(clone.GameObject);
        clone.Key = Key;
        return clone;
    }

    public void ResetAppearance()
    {
        for (var i = 0; i < trails.Count; i++)
        {
            if ((_trailsFlags >> i & 1) != 0 && !Lifetime.IsMissing(trails[i]))
                trails[i].Clear();
        }
        for (var i = 0; i < particles.Count; i++)
        {
            if ((_particlesFlags >> i & 1) != 0 && !Lifetime.IsMissing(particles[i]))
                particles[i].Clear();
        }
    }

    public void SetVisible(bool value)
    {
        foreach (var mesh in meshes)
            mesh.Enabled = value;
        foreach (var other in _others)
        {
            if (other is Renderer)
                other.Enabled = value;
        }
        foreach (var system in particles)
            system.GameObject.SetActive(value);
    }

    /// <summary>Sets the playing speed. Small changes are ignored, so that a steady speed costs nothing.</summary>
    public void SetAppearanceSpeed(float speed)
    {
        if (MathF.Abs(PlaySpeed - speed) < SpeedStep)
            return;
        PlaySpeed = speed;
        foreach (var animation in animations)
            animation.Speed = speed;
        foreach (var animator in animators)
            animator.Speed = speed;
        foreach (var system in particles)
            system.SimulationSpeed = speed;
    }

    protected override void OnCreated() => Rebuild();

    private void Find<T>(List<T> parts) where T : class
    {
        parts.Clear();
        GameObject.GetComponentsInChildren(parts, includeInactive: true);
    }

    private static int FindCleared<T>(List<T> parts) where T : Component
    {
        var flags = 0;
        for (var i = 0; i < parts.Count; i++)
            flags |= parts[i].GameObject.Name.Contains(Unclean, StringComparison.Ordinal) ? 0 : 1 << i;
        return flags;
    }
}

/// <summary>Loads a template for its appearance, which everyone shares. An effect is an appearance, too.</summary>
public class AppearanceAssetAgent(string path) : SharedAssetAgent(path)
{
    protected override AssetHandle Load<T>() => AssetCatalog.Current.Load<EngineObject>(Path);

    protected override void _SetAsset(EngineObject asset)
    {
        var appearance = AppearanceAsset.Make(asset);
        appearance.Transform.LocalPosition = default;
        appearance.Transform.LocalRotation = Quaternion.Identity;
        appearance.Transform.LocalScale = float3.One;
        base._SetAsset(appearance);
    }
}
