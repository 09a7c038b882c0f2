/*
 * Holds authored pairs of a property's name and a value, with one class for each type of value.
 * MeshVariable runs the whole list of a variant over each material of its skin, in the order of
 * the list.
 */
using Engine.Content;
using Engine.Drawing;
using Framework.Base;

namespace Framework.Assets;

/// <summary>Sets one property of a shader.</summary>
[Authored]
public interface IMeshPropertySetter
{
    string Name { get; }
    void SetMaterial(Material material);
}

public class MeshPropertySetters : PolySerializedList<IMeshPropertySetter>;

public class IntMeshPropertySetter : IMeshPropertySetter
{
    public string m_Name = "";
    public int Value;

    public string Name => m_Name;

    /// <summary>
    /// The id is looked up at each call, so a changed m_Name counts from the next call on.
    /// </summary>
    public void SetMaterial(Material material) => material.SetInt(ShaderProperty.Id(m_Name), Value);
}

public class FloatMeshPropertySetter : IMeshPropertySetter
{
    public string m_Name = "";
    public float Value;

    public string Name => m_Name;

    public void SetMaterial(Material material) => material.SetFloat(ShaderProperty.Id(m_Name), Value);
}

public class ColorMeshPropertySetter : IMeshPropertySetter
{
    public string m_Name = "";
    public float4 Value = Colour.White;

    public string Name => m_Name;

    public void SetMaterial(Material material) => material.SetColour(ShaderProperty.Id(m_Name), Value);
}
