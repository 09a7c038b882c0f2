namespace Framework.Presentation;

public enum SelectionPointerStatus
{
    None,
    /// <summary>The pointer is over a part of the screen that belongs to the interface.</summary>
    Reserved,
    /// <summary>The pointer is over the ground.</summary>
    Effected,
    Failed,
    /// <summary>The player has let go. The launch happens in the next frame.</summary>
    Finished,
    /// <summary>The player has cancelled the operation.</summary>
    Cancel,
}

/// <summary>The pointer of an operation, which the screen that started it holds and moves.</summary>
public interface ISelectionPointer
{
    /// <summary>The position in pixels from the lower left corner.</summary>
    float2 Pointer { get; set; }

    SelectionPointerStatus Status { get; set; }
}

/// <inheritdoc/>
public class SelectionPointer : ISelectionPointer
{
    public float2 Origin { get; set; }

    public float2 Pointer { get; set; }

    public SelectionPointerStatus Status { get; set; }

    /// <summary>Whether the operation could be launched here.</summary>
    public bool Result { get; set; }

    /// <summary>The aimed position in the world.</summary>
    public float3 ResultPos { get; set; }
}
