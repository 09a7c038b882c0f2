namespace Engine.Drawing;

/// <summary>Names what is read or drawn into: a texture, or the temporary target that lives under a property's name.</summary>
public readonly record struct TargetId
{
    internal Texture? Texture { get; private init; }

    /// <summary>One more than the property's id, so that the default names nothing.</summary>
    internal int Name { get; private init; }

    public bool IsNone => Texture is null && Name == 0;

    public static TargetId Temporary(int property) => new() { Name = property + 1 };

    public static implicit operator TargetId(Texture? texture) => new() { Texture = texture };
}
