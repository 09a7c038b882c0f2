namespace Engine.Canvas;

/// <summary>
/// Something with sizes that a layout group asks for. A size below 0 is none. Where an object has several, the highest priority counts.
/// </summary>
public interface ILayoutElement
{
    /// <summary>Called before the widths are read, after those of all children.</summary>
    void CalculateLayoutInputHorizontal();

    /// <summary>Called before the heights are read. The width is final by then.</summary>
    void CalculateLayoutInputVertical();

    float minWidth { get; }
    float preferredWidth { get; }

    /// <summary>How large a share the object takes of the room that is left over.</summary>
    float flexibleWidth { get; }

    float minHeight { get; }
    float preferredHeight { get; }
    float flexibleHeight { get; }
    int layoutPriority { get; }

    /// <summary>Whether the object stands where it likes, and not in its parent's layout.</summary>
    bool ignoreLayout => false;
}

/// <summary>Something that places its children, or sizes itself.</summary>
public interface ILayoutController
{
    void SetLayoutHorizontal();
    void SetLayoutVertical();

    /// <summary>Whether changes below need no new layout above. The controller asks for one itself when its own size changes.</summary>
    bool endsLayout => false;
}
