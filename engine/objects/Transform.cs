using Engine.Maths;

namespace Engine.Objects;

/// <summary>
/// Place, turn and size of a game object below its parent, and the order of its children. What is computed for the world is kept
/// until something changes here or above.
/// </summary>
public class Transform : Component
{
    private Transform? _parent;
    private SiblingList? _children;
    private float3 _localPosition;
    private Quaternion _localRotation = Quaternion.Identity;
    private float3 _localScale = float3.One;
    private float4x4 _localToWorld;
    private uint _matrixVersion;
    private uint _version = 1;

    /// <summary>Whether anybody has looked at this version. Only then is a change passed on: ten writes cost as much as one.</summary>
    private bool _isWatched;

    public Transform? Parent { get => _parent; set => SetParent(value); }

    public int ChildCount => _children?.Count ?? 0;

    /// <summary>The place among the children of the parent, or among the roots of the scene.</summary>
    public int SiblingIndex
    {
        get => Siblings?.IndexOf(this) ?? 0;
        set
        {
            if (Siblings == null || value == SiblingIndex)
                return;
            ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual((uint)value, (uint)Siblings.Count, nameof(value));
            Siblings.Move(this, value);
            _parent?.GameObject.NoticeChildren();
        }
    }

    public virtual float3 LocalPosition
    {
        get => _localPosition;
        set
        {
            if (value == _localPosition)
                return;
            _localPosition = value;
            Invalidate();
        }
    }

    public Quaternion LocalRotation
    {
        get => _localRotation;
        set
        {
            if (value == _localRotation)
                return;
            _localRotation = value;
            Invalidate();
        }
    }

    public float3 LocalScale
    {
        get => _localScale;
        set
        {
            if (value == _localScale)
                return;
            _localScale = value;
            Invalidate();
        }
    }

    public float3 Position
    {
        get => LocalToWorld.Translation;
        set => LocalPosition = _parent == null ? value : _parent.ToLocal(value);
    }

    public Quaternion Rotation
    {
        get => _parent == null ? _localRotation : Mathematics.Multiply(_parent.Rotation, _localRotation);
        set => LocalRotation = _parent == null ? value : Mathematics.Multiply(Mathematics.Inverse(_parent.Rotation), value);
    }

    /// <summary>The size in the world, as well as three numbers can tell it below turned and stretched parents.</summary>
    public float3 LossyScale
    {
        get
        {
            var (matrix, rotation) = (LocalToWorld, Rotation);
            return Measure(rotation, matrix.Direction(float3.UnitX), matrix.Direction(float3.UnitY), matrix.Direction(float3.UnitZ));
        }
    }

    public float3 Right => Mathematics.Rotate(Rotation, float3.UnitX);
    public float3 Up => Mathematics.Rotate(Rotation, float3.UnitY);
    public float3 Forward => Mathematics.Rotate(Rotation, float3.UnitZ);

    public float4x4 LocalToWorld
    {
        get
        {
            Watch();
            if (_matrixVersion != _version)
            {
                var local = float4x4.Transformation(LocalPosition, _localRotation, _localScale);
                _localToWorld = _parent == null ? local : _parent.LocalToWorld * local;
                _matrixVersion = _version;
            }
            return _localToWorld;
        }
    }

    /// <summary>An axis that is flattened on the way (a scale of 0) reads as 0.</summary>
    public float4x4 WorldToLocal
    {
        get
        {
            var fromParent = new float4x4(
                new(Shrink(float3.UnitX), 0), new(Shrink(float3.UnitY), 0), new(Shrink(float3.UnitZ), 0), new(Shrink(-LocalPosition), 1));
            return _parent == null ? fromParent : fromParent * _parent.WorldToLocal;
        }
    }

    /// <summary>A number that changes once the place in the world may have changed. Others keep what they computed until then.</summary>
    public uint Version
    {
        get
        {
            Watch();
            return _version;
        }
    }

    /// <summary>The list that holds this transform: the parent's children or a scene's roots. None for a template.</summary>
    internal SiblingList? Siblings { get; set; }

    /// <summary>The slot in <see cref="Siblings"/>. Only the list sets it.</summary>
    internal int SiblingSlot { get; set; }

    internal ReadOnlySpan<Transform> Children => _children == null ? default : _children.Items;

    public Transform GetChild(int index)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual((uint)index, (uint)ChildCount, nameof(index));
        return Children[index];
    }

    public void SetParent(Transform? parent, bool keepWorldPlace = true)
    {
        if (parent == _parent)
            return;
        if (IsDestroyed || parent is { IsDestroyed: true })
            throw new InvalidOperationException($"{this} can't move below {parent}: {(IsDestroyed ? this : parent)} has been destroyed.");
        for (var above = parent; above != null; above = above._parent)
        {
            if (above == this)
                throw new ArgumentException($"{this} can't stand below itself.", nameof(parent));
        }
        Move(parent, GameObject.Scene, keepWorldPlace);
    }

    /// <summary>Changes parent and scene as one: what comes to life or is stilled by the move may already destroy this transform.</summary>
    internal void Move(Transform? parent, Scene? scene, bool keepWorldPlace)
    {
        var (matrix, rotation) = keepWorldPlace ? (LocalToWorld, Rotation) : default;
        var before = _parent;
        Enter(parent, scene);
        if (keepWorldPlace)
            KeepPlace(matrix, rotation);
        GameObject.UpdateActivity();
        before?.GameObject.NoticeChildren();
        parent?.GameObject.NoticeChildren();
    }

    public void SetAsLastSibling() => SiblingIndex = Math.Max(0, (Siblings?.Count ?? 0) - 1);

    /// <summary>The first child of this name; "a/b" looks for b below a.</summary>
    public Transform? Find(string path)
    {
        var found = this;
        foreach (var part in path.AsSpan().Split('/'))
        {
            found = found.FindChild(path.AsSpan(part));
            if (found == null)
                return null;
        }
        return found;
    }

    public float3 ToWorld(float3 localPoint) => LocalToWorld.Point(localPoint);

    public float3 ToLocal(float3 worldPoint) => Shrink((_parent == null ? worldPoint : _parent.ToLocal(worldPoint)) - LocalPosition);

    /// <summary>Moves to the end of another list. The scene counts only without a parent.</summary>
    internal void Enter(Transform? parent, Scene? scene)
    {
        Siblings?.Remove(this);
        _parent = parent;
        GameObject.SceneOfRoot = parent == null ? scene : null;
        var siblings = parent == null ? scene?.RootList : parent._children ??= new();
        siblings?.Add(this);
        Invalidate();
    }

    /// <summary>Steps into the place of another transform, whose children it takes over.</summary>
    internal void Replace(Transform old)
    {
        old.Invalidate();
        CopyPlace(old);
        _parent = old._parent;
        old.Siblings?.Replace(old, this);
        _children = old._children;
        foreach (var child in Children)
            child._parent = this;
        old._children = null;
    }

    internal virtual void CopyPlace(Transform from)
    {
        _localPosition = from.LocalPosition;
        _localRotation = from._localRotation;
        _localScale = from._localScale;
    }

    private protected void Invalidate()
    {
        if (!_isWatched)
            return;
        _isWatched = false;
        _version++;
        foreach (var child in Children)
            child.Invalidate();
    }

    /// <summary>Marks this transform and its parents as watched, so that their changes are passed on.</summary>
    private protected void Watch()
    {
        for (var above = this; above is { _isWatched: false }; above = above._parent)
            above._isWatched = true;
    }

    private static float3 Measure(Quaternion rotation, float3 x, float3 y, float3 z) => new(
        Mathematics.Dot(Mathematics.Rotate(rotation, float3.UnitX), x),
        Mathematics.Dot(Mathematics.Rotate(rotation, float3.UnitY), y),
        Mathematics.Dot(Mathematics.Rotate(rotation, float3.UnitZ), z));

    /// <summary>Takes this transform's turn and scale from a vector of the parent's space.</summary>
    private float3 Shrink(float3 vector)
    {
        var unscaled = Mathematics.Rotate(Mathematics.Inverse(_localRotation), vector);
        return new(Divide(unscaled.X, _localScale.X), Divide(unscaled.Y, _localScale.Y), Divide(unscaled.Z, _localScale.Z));

        static float Divide(float length, float scale) => scale == 0 ? 0 : length / scale;
    }

    private void KeepPlace(float4x4 matrix, Quaternion rotation)
    {
        Position = matrix.Translation;
        Rotation = rotation;
        var toParent = _parent == null ? float4x4.Identity : _parent.WorldToLocal;
        var scale = Measure(
            _localRotation, toParent.Direction(matrix.Direction(float3.UnitX)), toParent.Direction(matrix.Direction(float3.UnitY)),
            toParent.Direction(matrix.Direction(float3.UnitZ)));
        // Below a flattened parent nothing can be measured along that axis, and it must not stay flat afterwards.
        LocalScale = new(
            scale.X == 0 ? _localScale.X : scale.X, scale.Y == 0 ? _localScale.Y : scale.Y, scale.Z == 0 ? _localScale.Z : scale.Z);
    }

    private Transform? FindChild(ReadOnlySpan<char> name)
    {
        foreach (var child in Children)
        {
            if (name.SequenceEqual(child.GameObject.Name))
                return child;
        }
        return null;
    }
}
