/*
 * Keeps one string in step with a label, an input field, a button or a prompt queue. Support names
 * the control types that are accepted, and Read and Write each choose by type again, so a new type
 * has to be added to all three. At initialization, a text that begins with the format mark also
 * supplies Format.
 */
using System.Diagnostics.CodeAnalysis;
using Engine.Canvas;
using Framework.Ui;
using Orvek.UIControls;

namespace Orvek.Canvas;

public class UiText : UiValueProperty<string>, IUiText
{
    private const string FormatMark = "_&";

    /// <summary>A space that authors leave in empty texts.</summary>
    private const char ZeroWidthSpace = '\u200B';

    public virtual string Text { get => Value; set => Value = value ?? ""; }

    public virtual string Format { get; private set; } = "";

    protected override void OnInitialized()
    {
        // A text of "_&{0} left" gives a Format of "{0} left". Text itself keeps the mark, and
        // without the mark Format stays empty.
        if (Text.StartsWith(FormatMark, StringComparison.Ordinal))
            Format = Text[FormatMark.Length..];
    }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) =>
        control is Label or Button or InputField or UiSuspendedPromptTextQueue;

    /// <summary>
    /// A button whose target graphic is a label is read through that label, so it gets the same
    /// trimming. A prompt queue can only be written and reads as empty.
    /// </summary>
    protected override string Read(UiBehaviour control) => control switch
    {
        Label label => label.Text.Trim(ZeroWidthSpace),
        InputField field => field.Text.Trim(ZeroWidthSpace),
        Button { TargetGraphic: Label label } => Read(label),
        Button button => button.Text,
        _ => "",
    };

    protected override void Write(UiBehaviour control, string value)
    {
        // The order matters: a button's caption is a Label too, and would be written past its
        // button if the plain case came first. An empty value leaves a prompt queue untouched.
        switch (control)
        {
            // An empty caption takes no room on its button, which brings it back.
            case Label label when label.GameObject.GetComponentInParent<ButtonBase>() is { } button && button.Caption == label:
                button.Text = value;
                break;
            case Label label:
                label.Text = value;
                break;
            case InputField field:
                field.Text = value;
                break;
            case Button { TargetGraphic: Label label }:
                label.Text = value;
                break;
            case Button button:
                button.Text = value;
                break;
            case UiSuspendedPromptTextQueue queue when value.Length > 0:
                queue.SetMessage(value);
                break;
        }
    }
}
