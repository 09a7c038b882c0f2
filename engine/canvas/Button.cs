using Engine.Drawing;

namespace Engine.Canvas;

/// <summary>A control that does something when it is clicked, with a text and an icon on it.</summary>
public abstract class ButtonBase : Selectable, IPointerClickHandler
{
    /// <summary>The label and the image on the button. Where they have nothing to show they take no room.</summary>
    public Label? Caption { get; set; }
    public Image? Glyph { get; set; }

    public string Text
    {
        get => Caption?.Text ?? "";
        set
        {
            if (Caption == null)
                return;
            Caption.Text = value;
            Caption.GameObject.SetActive(value.Length > 0);
        }
    }

    public Sprite? Icon
    {
        get => Glyph?.Sprite;
        set
        {
            if (Glyph == null)
                return;
            Glyph.Sprite = value;
            Glyph.GameObject.SetActive(value != null);
        }
    }

    public void OnPointerClick(PointerEventData data)
    {
        if (IsInteractable)
            Click();
    }

    protected abstract void Click();
}

public sealed class Button : ButtonBase
{
    public UiEvent<Button> Clicked { get; } = new();

    protected override void Click() => Clicked.Invoke(this);
}
