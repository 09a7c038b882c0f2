/*
 * Drives one model's game objects from the values that the base class stores. The constructor
 * gathers materials, animator and turnable joints once, and later updates reuse these lists.
 * Update in the base class stores the new values and then calls OnTransformUpdated, which writes
 * only those that the mask selects. Reset zeroes the lived time through the base class, so the
 * next update counts as a first one again.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>An appearance with game objects of its own, which are a copy of its template.</summary>
public class CommonAppearance : AbstractAppearance, IDestroyable
{
    private readonly Transform _transform;
    private readonly RotationAxis[] _axes;

    /// <summary>
    /// Uses the given asset itself; a caller that needs its own copy must clone it first, as the
    /// factory does.
    /// </summary>
    public CommonAppearance(AppearanceAsset asset)
    {
        Asset = asset;
        Key = asset.Key;
        _transform = asset.Transform;
        foreach (var renderer in asset.Meshes)
        {
            if (!Lifetime.IsMissing(renderer))
                Materials.AddRange(renderer.Materials);
        }
        foreach (var renderer in asset.Skins)
        {
            if (!Lifetime.IsMissing(renderer))
                Materials.AddRange(renderer.Materials);
        }
        Animator = asset.Animators is [var first, ..] ? first : null;
        // Axes without a joint are dropped here, so later code can use the joint without a check.
        _axes = [.. (Dummys?.RotationAxises ?? []).Where(axis => !Lifetime.IsMissing(axis.Joint))];
        foreach (var axis in _axes)
            axis.Origin = axis.Joint!.Rotation;
    }

    public AppearanceAsset Asset { get; }

    /// <summary>The appearance's own materials, first those of its meshes, then those of its skins.</summary>
    public List<Material> Materials { get; } = [];

    public Animator? Animator { get; }

    public IReadOnlyList<MeshRenderer> Renderers => Asset.Meshes;
    public IReadOnlyList<SkinnedMeshRenderer> Skins => Asset.Skins;

    /// <summary>The points of the model, if they are game objects.</summary>
    public Dummies? Dummys => Asset.dummys as Dummies;
    public override IDummies? Dummies => Asset.dummys;
    public override string Name { get => Asset.GameObject.Name; set => Asset.GameObject.Name = value; }

    public override void Start()
    {
        // The setter does nothing if the value is already true, so the visibility is applied
        // explicitly afterwards; a covered model stays hidden.
        Asset.GameObject.SetActive(true);
        Visible = true;
        OnVisibleUpdated();
    }

    public override void Stop() => Asset.GameObject.SetActive(false);

    public override void Reset()
    {
        base.Reset();
        Asset.ResetAppearance();
        Asset.GameObject.SetActive(false);
        _transform.Position = default;
        _transform.LocalScale = float3.One;
        _transform.Rotation = Quaternion.Identity;
    }

    public override void Clear() => Asset.ResetAppearance();

    public override void SetAppearanceSpeed(float speed) => Asset.SetAppearanceSpeed(speed);

    /// <summary>Applies the variants. Each variable takes all that it supports, so that the last one remains.</summary>
    public override void SetAppearanceVariant(AppearanceVariants? variants)
    {
        if (variants is not { Count: > 0 })
            return;
        foreach (var variable in Asset.Variables)
        {
            for (var i = 0; i < variants.Count && !Lifetime.IsMissing(variable); i++)
            {
                if (variable.Support(variants[i]))
                    variable.Apply(variants[i]);
            }
        }
    }

    /// <summary>
    /// Destroys the asset itself, so the static manager drops its scene appearances without calling
    /// this.
    /// </summary>
    public void Destroy() => Asset.Destroy();

    protected override void OnVisibleUpdated() => Asset.SetVisible(IsSeen);

    protected override void OnTransformUpdated(AppearanceOptions mask)
    {
        if ((mask & AppearanceOptions.Position) != 0)
            _transform.Position = Position;
        if ((mask & AppearanceOptions.Rotation) != 0)
            _transform.Rotation = Rotation;
        if ((mask & AppearanceOptions.HeadRotation) != 0)
        {
            // Facing is multiplied with the rotation saved at construction, not the current one,
            // so that turns don't add up from update to update.
            foreach (var axis in _axes)
                axis.Joint!.Rotation = Mathematics.Multiply(Facing, axis.Origin);
        }
        if ((mask & AppearanceOptions.Scale) != 0)
            _transform.LocalScale = Scale;
        // Runs whatever the mask is. Lived grows only after this call: with steps of 0.02 the
        // materials get 0 first, then 0.02.
        foreach (var material in Materials)
            material.SetFloat(MaterialConstant.FRAME, Lived);
    }
}
