using System.Globalization;

namespace Game.Screens;

/// <summary>Whole numbers as texts. Those that screens show again and again are made once.</summary>
public static class Digits
{
    private static readonly string?[] Known = new string?[10_000];

    public static string Of(int number) =>
        (uint)number < Known.Length ? Known[number] ??= Write(number) : Write(number);

    private static string Write(int number) => number.ToString(CultureInfo.InvariantCulture);
}
