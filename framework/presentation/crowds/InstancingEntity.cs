using Engine.Drawing;
using Engine.Maths;
using Framework.Assets;

namespace Framework.Presentation;

/// <summary>One part of an instance: which renderer draws it, and how it looks there.</summary>
public class InstancingEntity
{
    /// <summary>Of its renderer in the manager's list.</summary>
    public int Index;

    /// <summary>From the part's space to that of the whole.</summary>
    public float4x4 ToRoot;

    /// <summary>Takes the look from the part's material.</summary>
    public virtual void Initialize(int index, Material material, float4x4 matrix) => (Index, ToRoot) = (index, matrix);

    public virtual InstancingEntity Clone() => (InstancingEntity)MemberwiseClone();
}

public class InstancingEntityCommon : InstancingEntity
{
    public float4 Color;

    /// <summary>Scale and offset of the main texture.</summary>
    public float4 TexST;

    public override void Initialize(int index, Material material, float4x4 matrix)
    {
        base.Initialize(index, material, matrix);
        (Color, TexST) = (material.Colour, material.MainTextureTransform);
    }
}

public class InstancingEntityFXStandard : InstancingEntityCommon;

public class InstancingEntityStandard : InstancingEntityCommon
{
    /// <summary>The light round its edges.</summary>
    public float4 Rim;
    public float4 EmissionColor;

    public override void Initialize(int index, Material material, float4x4 matrix)
    {
        base.Initialize(index, material, matrix);
        (Rim, EmissionColor) = (material.GetColour(MaterialConstant.RIM), material.GetColour(MaterialConstant.EMISSION));
    }
}

public class InstancingEntitySkinningStandard : InstancingEntityStandard;

/// <summary>A sector on the ground.</summary>
public class InstancingEntityAlarm : InstancingEntityCommon
{
    public float2 Size = float2.One;

    /// <summary>In degrees; 360 is a full circle.</summary>
    public float Angle = 360;

    /// <summary>Each has a size of its own.</summary>
    public override InstancingEntity Clone()
    {
        var clone = (InstancingEntityAlarm)base.Clone();
        clone.Size = float2.One;
        return clone;
    }
}
