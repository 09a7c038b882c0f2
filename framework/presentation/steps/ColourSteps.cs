/*
 * Colours a body by a gradient while a step runs and puts the old colours back afterwards. The
 * step classes only say which shader property, keyword and instanced field they mean;
 * RpMaterialColorRuntime does the work for each of them. Enter gathers the materials of a common
 * appearance, or the entities of an instanced one, with their present colours. Show then writes
 * one gradient colour to whatever was gathered, and Leave undoes it, so both depend on the lists
 * that Enter filled.
 */
using Engine.Drawing;
using Engine.Maths;
using Framework.Actions;
using Framework.Assets;

namespace Framework.Presentation;

/// <summary>Animates a colour of a body's materials by a gradient.</summary>
public abstract class RpMaterialColor : RpAbstractAction
{
    public Gradient Color = new();

    /// <summary>The position in the gradient over time.</summary>
    public TimeVibrate Vibrate = new() { Type = VibrateType.Sin, Period = 0.5f };

    public override RpOverlapType Overlap => RpOverlapType.ToTop;

    /// <summary>The id of the material's colour property.</summary>
    public abstract int Property { get; }

    /// <summary>The shader keyword that is needed, or an empty string.</summary>
    public virtual string Keyword => "";

    /// <summary>The matching colour of an instanced part. If it has none, the result refers to the given dummy.</summary>
    internal abstract ref float4 Find(InstancingEntity entity, ref float4 none);

    public override IActionRuntime Runtime() => new RpMaterialColorRuntime(this);
}

/// <summary>Animates the colour that is multiplied with the surface.</summary>
public class RpAlbedo : RpMaterialColor
{
    public override RpType Type => RpType.Albedo;
    public override int Property => MaterialConstant.COLOR;

    /// <summary>
    /// Returns a reference into the entity itself, so the same call serves to read the old colour
    /// and to write the new one.
    /// </summary>
    internal override ref float4 Find(InstancingEntity entity, ref float4 none) =>
        ref entity is InstancingEntityCommon common ? ref common.Color : ref none;
}

/// <summary>Animates the colour that the surface emits.</summary>
public class RpEmission : RpMaterialColor
{
    public override RpType Type => RpType.Emission;
    public override int Property => MaterialConstant.EMISSION;

    internal override ref float4 Find(InstancingEntity entity, ref float4 none) =>
        ref entity is InstancingEntityStandard standard ? ref standard.EmissionColor : ref none;
}

/// <summary>Animates the colour of the glowing edges.</summary>
public class RpRim : RpMaterialColor
{
    public override RpType Type => RpType.Rim;
    public override int Property => MaterialConstant.RIM;
    public override string Keyword => MaterialConstant.RIM_KEY;

    internal override ref float4 Find(InstancingEntity entity, ref float4 none) =>
        ref entity is InstancingEntityStandard standard ? ref standard.Rim : ref none;
}

internal sealed class RpMaterialColorRuntime(RpMaterialColor data) : RpAbstractActionRuntime<RpMaterialColor>(data)
{
    private readonly List<(Material Material, float4 Origin, bool KeywordOpened)> _materials = [];
    private readonly List<(InstancingEntity Entity, float4 Origin)> _entities = [];
    /// <summary>
    /// Takes the reads and writes for entities without such a colour, so that no caller of Find
    /// needs a type check.
    /// </summary>
    private float4 _none;

    protected override bool Enter(IRpContext context)
    {
        _materials.Clear();
        _entities.Clear();
        switch (context.Body.Appearance?.Appearance)
        {
            case CommonAppearance common:
                foreach (var material in common.Materials)
                    Take(material);
                break;
            case InstancingAppearance instance:
                foreach (var entity in instance.Renderers)
                    _entities.Add((entity, data.Find(entity, ref _none)));
                break;
        }
        // Comes after the loops, since they save the present colours; painting earlier would make
        // the gradient's start the colour that Leave restores.
        Show(data.Color.Evaluate(0));
        return _materials.Count + _entities.Count > 0;
    }

    /// <summary>
    /// Duration * part is the time passed, say 0.5 seconds for a part of 0.25 and a duration of 2.
    /// Vibrate turns it into the gradient position.
    /// </summary>
    protected override void Show(IRpContext context, float part) => Show(data.Color.Evaluate(data.Vibrate.Evaluate(Duration * part)));

    protected override void Leave(IRpContext context)
    {
        foreach (var (material, origin, keywordOpened) in _materials)
        {
            material.SetColour(data.Property, origin);
            // Only a keyword that this step switched on is switched off; one that was on before
            // belongs to the material's own look.
            if (data.Keyword.Length > 0 && !keywordOpened)
                material.SetKeyword(data.Keyword, false);
        }
        foreach (var (entity, origin) in _entities)
            data.Find(entity, ref _none) = origin;
    }

    private void Take(Material material)
    {
        if (material.IsDestroyed || !material.Has(data.Property))
            return;
        // Must be read before the keyword is switched on, or each material would seem to have had
        // it and Leave would leave it on.
        var isOpen = data.Keyword.Length > 0 && material.IsKeywordEnabled(data.Keyword);
        if (data.Keyword.Length > 0)
            material.SetKeyword(data.Keyword, true);
        _materials.Add((material, material.GetColour(data.Property), isOpen));
    }

    private void Show(float4 colour)
    {
        foreach (var (material, _, _) in _materials)
            material.SetColour(data.Property, colour);
        foreach (var (entity, _) in _entities)
            data.Find(entity, ref _none) = colour;
    }
}
