namespace Framework.Presentation;

public enum SelectionPointerStatus
{
    None,
    /// <summary>It is over a part of the screen that belongs to the interface.</summary>
    Reserved,
    /// <summary>It is over the ground.</summary>
    Effected,
    Failed,
    /// <summary>The player has let go; in the next frame it happens.</summary>
    Finished,
    /// <summary>The player has thought better of it.</summary>
    Cancel,
}

/// <summary>What a screen holds while the player aims something.</summary>
public interface ISelectionPointer
{
    /// <summary>In pixels from the lower left corner.</summary>
    float2 Pointer { get; set; }

    SelectionPointerStatus Status { get; set; }
}

/// <inheritdoc/>
public class SelectionPointer : ISelectionPointer
{
    public float2 Origin { get; set; }

    public float2 Pointer { get; set; }

    public SelectionPointerStatus Status { get; set; }

    /// <summary>Whether letting go here would do something.</summary>
    public bool Result { get; set; }

    /// <summary>Where it would happen in the world.</summary>
    public float3 ResultPos { get; set; }
}
