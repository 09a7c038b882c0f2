namespace Framework.Combat;

/// <summary>What an input device says for a tick.</summary>
public interface IInputComponentData
{
    int Tick { get; set; }
}

/// <summary>A stick or four keys that move something.</summary>
public struct MovementAxisInput : IInputComponentData
{
    public int Tick { get; set; }
    public float X;
    public float Y;
}

/// <summary>What turns something around its three axes.</summary>
public sealed class RotationAxisInput : IInputComponentData
{
    public int Tick { get; set; }
    public float Pitch;
    public float Yaw;
    public float Roll;
}
