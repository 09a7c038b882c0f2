using Engine.Content;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Base;

/// <summary>A joint that follows where its owner faces.</summary>
[Authored]
public class RotationAxis
{
    public Transform? Joint;

    /// <summary>The axes that follow.</summary>
    public AxisMask SyncAxis;

    /// <summary>The joint's rotation at the start.</summary>
    public Quaternion Origin;
}
