using Engine.Canvas;
using Engine.Objects;

namespace Orvek.UIControls;

/// <summary>The place of one record in a list. The list's layout sizes and places it; only while it is seen it holds an item.</summary>
public class UiListcell : UiBehaviour, ILayoutElement, ILayoutController
{
    private bool m_OverrideInteractable = true;

    /// <summary>The sizes that the list's layout knows.</summary>
    private (float2 Min, float2 Preferred, float2 Flexible) _knownSizes;

    /// <summary>
    /// The template that its sizes belong to. They stay as the last item had them: a list that is filled anew would else collapse around
    /// those items that are seen, and jump.
    /// </summary>
    private IUiListitemTemplate? _sizedFor;

    public UiList? Context { get; private set; }
    public IUiListitemTemplate? itemTemplate { get; private set; }
    public UiListitem? Listitem { get; private set; }

    /// <summary>The number of the record; -1 while the cell is not in use.</summary>
    public int Index { get; private set; } = -1;

    public bool Visiable { get; private set; }
    public bool Selected { get; private set; }
    public bool VisibilityDirty { get; set; }

    /// <summary>Whether the layout has placed the cell.</summary>
    public bool Layouted { get; private set; }

    /// <summary>Whether the list lets the cell be chosen now.</summary>
    public bool OverrideInteractable
    {
        get => m_OverrideInteractable;
        set
        {
            if (value == m_OverrideInteractable)
                return;
            m_OverrideInteractable = value;
            Listitem?.RefreshState();
        }
    }

    public bool Interactable => m_OverrideInteractable && Listitem is { Interactable: true };

    public float minWidth => Sizes.Min.X;
    public float preferredWidth => Sizes.Preferred.X;
    public float flexibleWidth => Sizes.Flexible.X;
    public float minHeight => Sizes.Min.Y;
    public float preferredHeight => Sizes.Preferred.Y;
    public float flexibleHeight => Sizes.Flexible.Y;
    public int layoutPriority => 0;
    public bool endsLayout => true;

    private (float2 Min, float2 Preferred, float2 Flexible) Sizes { get; set; }

    /// <summary>The cell's area in the list's own space.</summary>
    internal Rect Area { get; private set; }

    public void SetContext(UiList list, int index, IUiListitemTemplate? template)
    {
        GameObject.SetActive(true);
        if (template != itemTemplate)
            RemoveListItem();
        if (template != _sizedFor)
        {
            _sizedFor = template;
            Sizes = template == null ? default : ReadSizes(template);
            _knownSizes = Sizes;
            RectTransform.SizeDelta = template?.Rect.Size ?? default;
        }
        Index = index;
        Context = list;
        itemTemplate = template;
        if (Visiable)
            AttachListItem();
    }

    public void Clear()
    {
        RemoveListItem();
        Index = -1;
        Visiable = Selected = VisibilityDirty = false;
        Context = null;
        itemTemplate = null;
        GameObject.SetActive(false);
        OverrideInteractable = true;
    }

    public void Show()
    {
        Visiable = true;
        AttachListItem();
    }

    public void Hide()
    {
        Visiable = false;
        RemoveListItem();
    }

    public void OnSelected(bool selected)
    {
        if (selected == Selected)
            return;
        Selected = selected;
        Listitem?.Selected(selected);
        Listitem?.OnEvent(selected ? ItemEvent.OnSelected : ItemEvent.UnSelected);
    }

    public void OnClick() => Listitem?.OnClick();

    public void CalculateLayoutInputHorizontal() => TakeSizes();

    public void CalculateLayoutInputVertical() => TakeSizes();

    public void SetLayoutHorizontal() => LayOut(0);

    public void SetLayoutVertical()
    {
        LayOut(1);
        var (rect, place) = (RectTransform.Rect, RectTransform.LocalPosition);
        Area = rect with { X = rect.X + place.X, Y = rect.Y + place.Y };
        VisibilityDirty = Layouted = true;
        Context?.NoteDirtyCell();
        if (_knownSizes == Sizes)
            return;
        _knownSizes = Sizes;
        LayoutPass.Mark((RectTransform)Transform.Parent!);
    }

    /// <summary>Gives up its item, which goes on showing its record, for another cell to take.</summary>
    internal UiListitem? Release()
    {
        var item = Listitem;
        Listitem = null;
        return item;
    }

    /// <summary>Takes an item from another cell, which stays where it is seen.</summary>
    internal void Take(UiListitem? item)
    {
        if (item == null)
            return;
        Listitem = item;
        item.Cell = this;
        Visiable = true;
        item.Transform.SetParent(Transform);
        item.Transform.SiblingIndex = 0;
        item.Transform.LocalScale = new(1);
    }

    /// <summary>Makes an item if the cell is seen and got none.</summary>
    internal void Complete()
    {
        if (Visiable)
            AttachListItem();
    }

    private void AttachListItem()
    {
        if (Listitem != null || Context == null || itemTemplate?.Create(this) is not { } item)
            return;
        Listitem = item;
        item.Cell = this;
        foreach (var component in item.UiComponents)
            Context.Context?.AddComponent(component);
        item.Transform.LocalRotation = Quaternion.Identity;
        item.GameObject.SetActive(true);
        // Each of these may fill the list anew, and take the item from the cell.
        item.Show();
        if (Listitem == item)
            item.Refresh();
        if (Listitem == item)
            item.Selected(Selected);
        if (Listitem != item)
            return;
        if (itemTemplate.IsDynamicLayout)
            LayoutPass.Mark(RectTransform);
        else
        {
            LayOut(0);
            LayOut(1);
        }
        if (item.UiDepthElements.Count > 0)
            Context.DepthElementsDirty = true;
    }

    private void RemoveListItem()
    {
        if (Listitem is not { } item)
            return;
        // What ends may fill the list anew, and the cell with it.
        var template = itemTemplate!;
        Listitem = null;
        foreach (var component in item.UiComponents)
            component.Context?.RemoveComponent(component);
        item.Hide();
        item.Reset();
        item.GameObject.SetActive(false);
        item.Cell = null;
        template.Recyle(item);
        if (item.UiDepthElements.Count > 0 && Context != null)
            Context.DepthElementsDirty = true;
    }

    /// <summary>Takes over the item's sizes, or those of the template if the item has none.</summary>
    private void TakeSizes()
    {
        if (Listitem?.itemLayout is { } layout)
            Sizes = ReadSizes(layout);
    }

    private static (float2, float2, float2) ReadSizes(ILayoutElement from) =>
        (new(from.minWidth, from.minHeight), new(from.preferredWidth, from.preferredHeight), new(from.flexibleWidth, from.flexibleHeight));

    /// <summary>Sizes the item on one axis, so that it covers the cell.</summary>
    private void LayOut(int axis)
    {
        if (Listitem?.RectTransform is not { } area)
            return;
        var min = area.AnchorMin;
        var max = area.AnchorMax;
        var place = area.AnchoredPosition;
        var length = RectTransform.Rect.Size[axis];
        min[axis] = max[axis] = axis;
        area.AnchorMin = min;
        area.AnchorMax = max;
        area.SetSize(axis, length);
        place[axis] = axis == 0 ? length * area.Pivot.X : -length * (1 - area.Pivot.Y);
        area.AnchoredPosition = place;
    }
}
