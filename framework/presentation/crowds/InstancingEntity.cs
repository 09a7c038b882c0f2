using Engine.Drawing;
using Engine.Maths;
using Framework.Assets;

namespace Framework.Presentation;

/// <summary>A part of an instance: the index of its renderer, and its own look.</summary>
public class InstancingEntity
{
    /// <summary>The index of the renderer in the manager's list.</summary>
    public int Index;

    /// <summary>The transform from the part's space to that of the model.</summary>
    public float4x4 ToRoot;

    /// <summary>Sets up the part, with the look of its material.</summary>
    public virtual void Initialize(int index, Material material, float4x4 matrix) => (Index, ToRoot) = (index, matrix);

    public virtual InstancingEntity Clone() => (InstancingEntity)MemberwiseClone();
}

public class InstancingEntityCommon : InstancingEntity
{
    public float4 Color;

    /// <summary>The scale and the offset of the main texture.</summary>
    public float4 TexST;

    public override void Initialize(int index, Material material, float4x4 matrix)
    {
        base.Initialize(index, material, matrix);
        Color = material.Colour;
        TexST = material.MainTextureTransform;
    }
}

public class InstancingEntityFXStandard : InstancingEntityCommon;

public class InstancingEntityStandard : InstancingEntityCommon
{
    /// <summary>The colour of the glowing edges.</summary>
    public float4 Rim;
    public float4 EmissionColor;

    public override void Initialize(int index, Material material, float4x4 matrix)
    {
        base.Initialize(index, material, matrix);
        Rim = material.GetColour(MaterialConstant.RIM);
        EmissionColor = material.GetColour(MaterialConstant.EMISSION);
    }
}

public class InstancingEntitySkinningStandard : InstancingEntityStandard;

/// <summary>A part that is a sector on the ground.</summary>
public class InstancingEntityAlarm : InstancingEntityCommon
{
    public float2 Size = float2.One;

    /// <summary>The angle in degrees; 360 for a full circle.</summary>
    public float Angle = 360;

    /// <summary>Copies the part without its size, which differs from one to the next.</summary>
    public override InstancingEntity Clone()
    {
        var clone = (InstancingEntityAlarm)base.Clone();
        clone.Size = float2.One;
        return clone;
    }
}
