namespace Engine.Maths;

/// <summary>The axes that something applies to.</summary>
[Flags]
public enum AxisMask
{
    X = 1,
    Y = 2,
    Z = 4,
}
