using System.Globalization;

namespace Game.Screens;

/// <summary>
/// Converts whole numbers to texts. The texts of small numbers are created only once, since screens show them again and again.
/// </summary>
public static class Digits
{
    private static readonly string?[] Known = new string?[10_000];

    public static string Of(int number) =>
        (uint)number < Known.Length ? Known[number] ??= Write(number) : Write(number);

    private static string Write(int number) => number.ToString(CultureInfo.InvariantCulture);
}
