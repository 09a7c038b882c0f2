using Engine.Objects;

namespace Framework.Ui;

public static class SetparentHelper
{
    /// <summary>Hangs an element under a parent as the topmost one, so that it fills it. Other transforms are left alone.</summary>
    public static void Mount(Transform? element, Transform? parent)
    {
        if (element is not RectTransform area)
            return;
        area.SetParent(parent);
        if (parent == null)
            return;
        area.SetAsLastSibling();
        area.LocalScale = new(1);
        area.LocalPosition = default;
        area.AnchorMin = default;
        area.AnchorMax = new(1);
        area.OffsetMin = default;
        area.OffsetMax = default;
    }
}
