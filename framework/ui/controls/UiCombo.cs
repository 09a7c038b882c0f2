using System.Text;
using Engine.Canvas;
using Engine.Drawing;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Counts hits in a row, in digits that are pictures. The higher the number, the finer they are.</summary>
public class UiCombo : UiBehaviour
{
    private const string Template =
        "<sprite=00><sprite=00><sprite=00><sprite=00><sprite=00><sprite=00><sprite=00><sprite=00>";

    private const int TagLength = 11;

    /// <summary>Where in a tag its level stands, with the digit behind it.</summary>
    private const int LevelOffset = 8;

    /// <summary>The pictures behind the number, one for each level.</summary>
    public Sprite[] Backgrounds = [];

    /// <summary>From which number on each level holds, from the lowest to the highest.</summary>
    public int[] Levels = [];

    public Image? Background;

    /// <summary>The text of the number. Its pictures are numbered by level and digit: 23 is the 3 of the third level.</summary>
    public Label? Text;

    public UiTweenComponent[] tweens = [];

    [NonSerialized]
    private readonly StringBuilder _buffer = new(Template);

    [field: NonSerialized]
    public int CurrentNum { get; private set; } = -1;

    public int Number
    {
        get => CurrentNum;
        set => SetCombo(value);
    }

    public void SetCombo(int number)
    {
        if (number == CurrentNum)
            return;
        CurrentNum = number;
        var level = Array.FindLastIndex(Levels, from => from <= number);
        GameObject.SetActive(level >= 0);
        if (level < 0)
            return;
        if (Background != null && Backgrounds.Length > 0)
            Background.Sprite = Backgrounds[Math.Min(level, Backgrounds.Length - 1)];
        if (Text != null)
            Text.Text = Write(number, level);
        foreach (var tween in tweens)
            tween.Play(null);
    }

    protected override void OnCreated()
    {
        // Whoever has set a number already wants it to be seen.
        if (CurrentNum < 0)
            GameObject.SetActive(false);
    }

    /// <summary>Shows the last eight digits, and all levels above 9 as 9.</summary>
    private string Write(int number, int level)
    {
        var digits = Math.Min(number > 0 ? (int)Math.Log10(number) + 1 : 0, Template.Length / TagLength);
        for (var i = digits - 1; i >= 0; i--)
        {
            _buffer[i * TagLength + LevelOffset] = (char)('0' + Math.Min(level, 9));
            _buffer[i * TagLength + LevelOffset + 1] = (char)('0' + number % 10);
            number /= 10;
        }
        return _buffer.ToString(0, digits * TagLength);
    }
}
