using Engine.Maths;

namespace Engine.Objects;

/// <summary>Place, turn and size of a game object below its parent, and the order of its children.</summary>
public class Transform : Component
{
    public Transform? Parent { get => throw new NotImplementedException(); set => SetParent(value); }

    public int ChildCount => throw new NotImplementedException();

    public int SiblingIndex { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    public float3 LocalPosition { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Quaternion LocalRotation { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public float3 LocalScale { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    public float3 Position { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Quaternion Rotation { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>The size in the world, as well as three numbers can tell it below turned and stretched parents.</summary>
    public float3 LossyScale => throw new NotImplementedException();

    public float3 Right => Mathematics.Rotate(Rotation, new(1, 0, 0));
    public float3 Up => Mathematics.Rotate(Rotation, new(0, 1, 0));
    public float3 Forward => Mathematics.Rotate(Rotation, new(0, 0, 1));

    public float4x4 LocalToWorld => throw new NotImplementedException();

    /// <summary>Grows whenever the place in the world may have changed, so that others can keep what they computed from it.</summary>
    public uint Version => throw new NotImplementedException();

    public Transform GetChild(int index) => throw new NotImplementedException();

    public void SetParent(Transform? parent, bool keepWorldPlace = true) => throw new NotImplementedException();

    public void SetAsLastSibling() => throw new NotImplementedException();

    /// <summary>The first child of this name; "a/b" looks for b below a.</summary>
    public Transform? Find(string path) => throw new NotImplementedException();

    public float3 ToWorld(float3 localPoint) => LocalToWorld.Point(localPoint);

    public float3 ToLocal(float3 worldPoint) => throw new NotImplementedException();
}
