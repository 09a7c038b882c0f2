/*
 * Keeps a text, a caret and the other end of the selection, and edits them from pointer events and
 * each frame's key strokes. At most one field has the focus, held in the static Focused; only that
 * one handles strokes, in OnFrame, which then redraws text and caret. Typing, pasting, cutting and
 * deleting all end in Insert, which replaces the selection, keeps the limit and raises
 * ValueChanged. Text that an input method is still composing is only put into the label, so places
 * in the label have to be converted before they are used in the text.
 */
using System.Globalization;
using System.Text;
using Engine.Drawing;
using Engine.Input;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>A text that the player writes, also with an input method, the clipboard and a selection.</summary>
public sealed class InputField : Selectable, IPointerClickHandler, IPrepareDragHandler, IDragHandler
{
    private string _text = "";

    /// <summary>
    /// Both count characters, not letters, and must stay within 0 and the text's length, or slicing
    /// the text throws. The caret is the end that moves; equal values mean that nothing is
    /// selected.
    /// </summary>
    [NonSerialized]
    private int _caret, _selectedFrom;

    [NonSerialized]
    private CaretMarks? _marks;

    /// <summary>The field that takes what is typed.</summary>
    public static InputField? Focused { get; private set; }

    public string Text
    {
        get => _text;
        set
        {
            // Limited before the comparison, so a text that is cut back to the present one raises
            // no event.
            value = Limit(value ?? "");
            if (value == _text)
                return;
            _text = value;
            // The caret keeps its place if the new text is long enough, but a selection is lost.
            _caret = _selectedFrom = Math.Min(_caret, value.Length);
            ShowText();
            ValueChanged.Invoke(value);
        }
    }

    /// <summary>Told of every change, by the player or by code.</summary>
    public UiEvent<string> ValueChanged { get; } = new();

    /// <summary>Raised when the player presses Enter in a field of one line.</summary>
    public UiEvent<string> Submitted { get; } = new();

    /// <summary>How many letters fit; 0 for any number.</summary>
    public int CharacterLimit { get; set; }

    public bool IsMultiline { get; set; }

    /// <summary>The label that shows the text.</summary>
    public Label? Caption { get; set; }

    /// <summary>The graphic that is shown while the field is empty.</summary>
    public Graphic? Placeholder { get; set; }

    public float4 CaretColour { get; set; } = Colour.White;
    public float4 SelectionColour { get; set; } = new(1, 1, 1, 0.3f);

    public bool IsFocused => Focused == this;

    /// <summary>A field with the focus looks chosen.</summary>
    protected override bool IsChosen => IsFocused;

    private (int From, int To) Selection => (Math.Min(_caret, _selectedFrom), Math.Max(_caret, _selectedFrom));

    public void OnPointerClick(PointerEventData data)
    {
        // In a field that already has the focus this changes nothing, so the click after a drag
        // keeps the selection.
        if (IsInteractable)
            Focus(FindPlace(data));
    }

    public void OnPrepareDrag(PointerEventData data)
    {
        // Sets both ends; OnDrag then moves the caret alone, which stretches the selection from
        // here.
        if (IsInteractable && IsFocused)
            _caret = _selectedFrom = FindPlace(data);
    }

    public void OnDrag(PointerEventData data)
    {
        if (IsInteractable && IsFocused)
            _caret = FindPlace(data);
    }

    /// <summary>Takes what is typed from now on, with the caret at the end of the text.</summary>
    public void Focus() => Focus(_text.Length);

    public void Leave()
    {
        if (!IsFocused)
            return;
        // Cleared first, because ShowState and ShowText below ask IsFocused: the field must no
        // longer look chosen or show a composition.
        Focused = null;
        TextInput.Deactivate();
        ShowState();
        ShowText();
        _marks?.GameObject.SetActive(false);
        // Undoes the sliding of KeepInView, so the text is shown from its start again.
        if (Caption?.RectTransform is { AnchoredPosition: var place } text)
            text.AnchoredPosition = IsMultiline ? place with { Y = 0 } : place with { X = 0 };
    }

    /// <summary>A press beside the field ends the writing.</summary>
    internal static void LoseFocus(GameObject? pressed)
    {
        // A press on a child of the field counts as inside; a press on nothing gives null and ends
        // the writing.
        if (Focused != null && pressed?.GetComponentInParent<InputField>() != Focused)
            Focused.Leave();
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (Caption != null)
        {
            // The label must show every character as typed and all lines, since its indexes are
            // used as places in the text.
            Caption.IsRich = false;
            Caption.MostLines = 0;
        }
        ShowText();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        Leave();
    }

    protected override void OnFrame()
    {
        if (!IsInteractable)
            Leave();
        if (!IsFocused)
            return;
        foreach (var stroke in Keys.Strokes)
        {
            if (stroke.Text != null)
                Insert(stroke.Text);
            else if (stroke.Control)
                RunShortcut(stroke.Key);
            else
                Press(stroke);
            // Enter, Escape or a handler of ValueChanged may have ended the writing; the strokes
            // left in this frame are then dropped.
            if (!IsFocused)
                return;
        }
        ShowText();
        ShowCaret();
    }

    private void Focus(int caret)
    {
        if (IsFocused)
            return;
        // The old field leaves while it is still Focused, as Leave does nothing otherwise and its
        // caret would stay visible.
        Focused?.Leave();
        Focused = this;
        _caret = _selectedFrom = caret;
        ShowState();
        ShowCaret();
    }

    private void Press(in KeyStroke stroke)
    {
        switch (stroke.Key)
        {
            case Key.Left:
                // Without Shift, a selection collapses to its left edge instead of moving a letter
                // further.
                MoveTo(Selection.From < Selection.To && !stroke.Shift ? Selection.From : Before(_caret), stroke.Shift);
                break;
            case Key.Right:
                MoveTo(Selection.From < Selection.To && !stroke.Shift ? Selection.To : After(_caret), stroke.Shift);
                break;
            case Key.Up:
                MoveTo(FindInLine(-1), stroke.Shift);
                break;
            case Key.Down:
                MoveTo(FindInLine(1), stroke.Shift);
                break;
            case Key.Home:
                // Looks back from the character before the caret for a line break; none gives -1,
                // so 0. In "ab\ncd" with the caret at 4, the break at 2 gives 3. Lines that the
                // label wraps don't count here, unlike for Up and Down.
                MoveTo(_text.LastIndexOf('\n', Math.Max(0, _caret - 1), _caret) + 1, stroke.Shift);
                break;
            case Key.End:
                MoveTo(_text.IndexOf('\n', _caret) is var end and >= 0 ? end : _text.Length, stroke.Shift);
                break;
            case Key.Backspace:
                Remove(Before(_caret), _caret);
                break;
            case Key.Delete:
                Remove(_caret, After(_caret));
                break;
            case Key.Enter when IsMultiline:
                Insert("\n");
                break;
            case Key.Enter:
                // Leaves before the event, so that a handler can give this field the focus again.
                Leave();
                Submitted.Invoke(_text);
                break;
            case Key.Escape:
                Leave();
                break;
        }
    }

    private void RunShortcut(Key key)
    {
        var (from, to) = Selection;
        switch (key)
        {
            case Key.A:
                _selectedFrom = 0;
                _caret = _text.Length;
                break;
            // With nothing selected the clipboard keeps what it has.
            case Key.C or Key.X when from < to:
                Clipboard.Text = _text[from..to];
                if (key == Key.X)
                    Insert("");
                break;
            case Key.V:
                Insert(Clipboard.Text);
                break;
        }
    }

    /// <summary>Puts a text in the place of the selection, as far as it fits.</summary>
    private void Insert(string text)
    {
        // Control characters are dropped, so a pasted "a\r\nb" becomes "a\nb" in a field of many
        // lines and "ab" in one of a single line.
        var clean = new StringBuilder();
        foreach (var letter in text)
        {
            if (!char.IsControl(letter) || (letter == '\n' && IsMultiline))
                clean.Append(letter);
        }
        var (from, to) = Selection;
        var rest = _text[..from] + _text[to..];
        // The selection makes room first. With a limit of 5, pasting "abcd" over "el" in "hello"
        // leaves "hlo", so 2 letters fit: "hablo", caret at 3. Room below 0 adds nothing.
        var room = CharacterLimit > 0 ? CharacterLimit - Count(rest) : int.MaxValue;
        var added = Cut(clean.ToString(), room);
        // Set before the comparison, so that replacing a selection by the same text still ends it,
        // and before the event, so that handlers find a valid caret.
        _caret = _selectedFrom = from + added.Length;
        var changed = rest.Insert(from, added);
        if (changed == _text)
            return;
        _text = changed;
        ValueChanged.Invoke(_text);
    }

    /// <summary>
    /// An existing selection is removed instead of the given range. Otherwise the range becomes the
    /// selection, and inserting nothing deletes it; an empty range, as for Backspace at the start,
    /// changes nothing.
    /// </summary>
    private void Remove(int from, int to)
    {
        if (_caret == _selectedFrom)
        {
            _selectedFrom = from;
            _caret = to;
        }
        Insert("");
    }

    private void MoveTo(int place, bool keepsSelection)
    {
        _caret = place;
        if (!keepsSelection)
            _selectedFrom = place;
    }

    // A letter may take several characters.
    private int After(int place) => place + StringInfo.GetNextTextElementLength(_text.AsSpan(place));

    /// <summary>
    /// Letters can only be measured forwards, so this walks from the start and keeps the last
    /// beginning below the place; 0 stays 0.
    /// </summary>
    private int Before(int place)
    {
        var before = 0;
        for (var next = 0; next < place; next = After(next))
            before = next;
        return before;
    }

    private static int Count(string text) => new StringInfo(text).LengthInTextElements;

    /// <summary>
    /// Cuts between letters, never inside one; a count of 0 or less gives an empty text.
    /// </summary>
    private static string Cut(string text, int letters)
    {
        var length = 0;
        for (; letters > 0 && length < text.Length; letters--)
            length += StringInfo.GetNextTextElementLength(text.AsSpan(length));
        return text[..length];
    }

    private string Limit(string text) => CharacterLimit > 0 ? Cut(text, CharacterLimit) : text;

    private int FindPlace(PointerEventData data) =>
        Caption == null ? 0 : FindPlace(Caption, ScreenSpace.ToLocal(Caption.RectTransform, data.Position, data.PressCamera));

    private int FindPlace(Label caption, float2 point)
    {
        // Earlier strokes of this frame may have changed the text.
        ShowText();
        var place = caption.IndexAt(point);
        // What is being composed is shown at the caret, but isn't part of the text yet.
        var composed = caption.Text.Length - _text.Length;
        // With "abcd", the caret at 2 and "xy" composed, the label shows "abxycd": place 5 becomes
        // 3, and 3, inside the composition, becomes 2.
        return place <= _caret ? place : Math.Max(_caret, place - composed);
    }

    private int FindInLine(int step)
    {
        if (Caption == null)
            return _caret;
        ShowText();
        var caret = Caption.CaretAt(_caret);
        // Y grows upwards, so a step down subtracts a line height. Beyond the first or last line,
        // IndexAt stays in that line.
        return FindPlace(Caption, new(caret.X, caret.Center.Y - step * Caption.Font.LineHeight));
    }

    private void ShowText()
    {
        var composition = IsFocused ? TextInput.Composition : "";
        if (Caption != null)
            Caption.Text = composition.Length == 0 ? _text : _text.Insert(_caret, composition);
        Placeholder?.GameObject.SetActive(_text.Length == 0 && composition.Length == 0);
    }

    private void ShowCaret()
    {
        if (Caption == null)
            return;
        if (_marks == null)
        {
            // Made once, when first needed, beside the label, which therefore must have a parent.
            _marks = new GameObject("Caret", Caption.Transform.Parent!.GameObject).AddComponent<CaretMarks>();
            _marks.IsRaycastTarget = false;
            _marks.Transform.SiblingIndex = Caption.Transform.SiblingIndex;
        }
        _marks.GameObject.SetActive(true);
        var caret = _caret + TextInput.CompositionCaret;
        // Slides the label before the screen position is worked out below, as sliding moves the
        // caret on the screen.
        KeepInView(Caption.CaretAt(caret));
        // During a composition the composed part is marked instead of the selection.
        var (from, to) = TextInput.Composition.Length > 0 ? (_caret, _caret + TextInput.Composition.Length) : Selection;
        _marks.Show(this, Caption, caret, from, to, isComposing: TextInput.Composition.Length > 0);

        var place = Caption.CaretAt(caret);
        var (min, max) = (ScreenSpace.ToScreen(Caption.RectTransform, place.Min), ScreenSpace.ToScreen(Caption.RectTransform, place.Max));
        TextInput.Activate(new(min.X, min.Y, max.X - min.X, max.Y - min.Y));
    }

    /// <summary>A text that is longer than the field slides so far that its caret is seen.</summary>
    private void KeepInView(Rect caret)
    {
        if (Caption!.RectTransform.Parent is not RectTransform window)
            return;
        var place = Caption.RectTransform.AnchoredPosition;
        if (IsMultiline)
        {
            var room = window.Rect.Height;
            var below = Caption.RectTransform.Rect.Max.Y - caret.Center.Y;
            var half = Caption.Font.LineHeight / 2;
            // Keeps the caret's whole line inside. With room 100, lines of 20 and the caret's
            // middle 150 below the top, a label at 0 slides up to 60.
            var slid = MathF.Max(MathF.Min(place.Y, below - half), below + half - room);
            place.Y = Math.Clamp(slid, 0, MathF.Max(0, Caption.Layout.Height - room));
        }
        else
        {
            var room = window.Rect.Width - caret.Width;
            // The inner Max keeps the bounds in order in a window narrower than the caret, where
            // Clamp would throw.
            var slid = Math.Clamp(place.X, -caret.X, MathF.Max(0, room) - caret.X);
            // Where there is text to the left, no room stays empty on the right.
            place.X = Math.Clamp(slid, MathF.Min(0, room - Caption.Layout.Width), 0);
        }
        Caption.RectTransform.AnchoredPosition = place;
    }
}
