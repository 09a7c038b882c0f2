using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Counts who wants each feature. A feature is enabled while more votes are for it than against it.</summary>
public static class GlobalRenderFeatureSetting
{
    private static readonly int[] Layers = new int[(int)CustomRenderFeatureRequirement.MAX_NONE];

    private static int Mask { get; set; }

    /// <summary>The shadow caster is never switched: what requires nothing else never runs.</summary>
    public static void SetFeatureEnabled(CustomRenderFeatureRequirement feature, bool enabled)
    {
        if (feature is < 0 or >= CustomRenderFeatureRequirement.MAX_NONE)
            throw new ArgumentOutOfRangeException(nameof(feature), feature, "There is no such feature.");
        if (feature == CustomRenderFeatureRequirement.CustomShadowCaster)
            return;
        Layers[(int)feature] += enabled ? 1 : -1;
        var bit = 1 << (int)feature;
        Mask = Layers[(int)feature] > 0 ? Mask | bit : Mask & ~bit;
    }

    public static bool Require(CustomRenderFeatureRequirement feature) => (Mask >> (int)feature & 1) != 0;

    /// <summary>Whether one of these features, or else all of them, are enabled.</summary>
    public static bool Require(CustomRenderFeatureRequirementMask mask, bool any)
    {
        var enabled = (int)mask & Mask;
        return mask == 0 || (any ? enabled != 0 : enabled == (int)mask);
    }
}

/// <summary>Votes for a feature while it is active, or takes one vote away.</summary>
public sealed class GlobalRenderFeatureSetter : Behaviour
{
    public CustomRenderFeatureRequirement Feature;
    public bool SetEnabled = true;

    protected override void OnEnabled() => GlobalRenderFeatureSetting.SetFeatureEnabled(Feature, SetEnabled);

    protected override void OnDisabled() => GlobalRenderFeatureSetting.SetFeatureEnabled(Feature, !SetEnabled);
}
