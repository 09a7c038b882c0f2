namespace Framework.Combat;

/// <summary>The input of a device in a tick.</summary>
public interface IInputComponentData
{
    int Tick { get; set; }
}

/// <summary>The input of a stick or of four keys.</summary>
public struct MovementAxisInput : IInputComponentData
{
    public int Tick { get; set; }
    public float X;
    public float Y;
}

/// <summary>The input for a rotation around three axes.</summary>
public sealed class RotationAxisInput : IInputComponentData
{
    public int Tick { get; set; }
    public float Pitch;
    public float Yaw;
    public float Roll;
}
