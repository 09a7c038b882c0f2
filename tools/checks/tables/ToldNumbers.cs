using System.Globalization;
using System.Text.RegularExpressions;
using Engine.Content;
using Game.Data;

namespace Tools;

/// <summary>What players read of a bond or a mark are the numbers that its effects have.</summary>
internal static partial class ToldNumbers
{
    /// <summary>The difference up to which numbers are equal, since those in texts are whole.</summary>
    private const float Rounding = 0.005f;

    public static void Check(TableRows tables, ContentFolder content)
    {
        var reach = new Reach(content);
        foreach (var bond in tables.All<FettersEntityGen>())
            CheckText(bond, nameof(bond.ColorTip), bond.ColorTip, bond.Effects.Split('|'));
        foreach (var mark in tables.All<BuffSkillInfoEntityGen>())
            CheckText(mark, nameof(mark.Des), mark.Des, [$"{mark.Id}"]);

        void CheckText(GenDataTableEntityBase row, string column, string text, string[] effects)
        {
            // Others tell of effects that aren't there.
            var own = content.Assets.FindAll(source => source.Id != null && effects.Contains($"{source.Id}")).ConvertAll(Parse);
            if (own.Count == 0)
                return;
            var named = own.SelectMany(reach.Named).Where(source => source.Kind is RecordKind).Select(Parse);
            var numbers = own.Concat(named).SelectMany(ReadNumbers).ToList();
            foreach (Match told in Number().Matches(text))
            {
                var value = float.Parse(told.Groups["value"].Value, CultureInfo.InvariantCulture);
                var isTold = numbers.Exists(number => IsTold(number, value, told.Groups["share"].Success));
                // Nobody has to write that something is done once.
                if (!isTold && value != 1)
                    tables.Refuse(row, column,
                        $"the text says {told.Value}, but no number of {string.Join(" or ", effects.Distinct())} does");
            }
        }
    }

    private static AuthoredValue Parse(AssetSource source) => AuthoredValue.Parse(source.Bytes, source.File);

    private static IEnumerable<float> ReadNumbers(AuthoredValue value) =>
        value.Kind == AuthoredKind.Number ? [value.AsNumber<float>()] : value.Items.SelectMany(ReadNumbers);

    /// <summary>Whether a text tells a number. 20% more may be 20, 0.2 or 1.2, or 0.83 of the time; 20% less are 0.8.</summary>
    private static bool IsTold(float number, float told, bool isShare)
    {
        var share = told / 100;
        float[] forms = isShare ? [told, share, 1 + share, 1 - share, 1 / (1 + share)] : [told];
        return Array.Exists(forms, form => MathF.Abs(MathF.Abs(number) - form) < Rounding);
    }

    [GeneratedRegex(@"(?<value>\d+(\.\d+)?)(?<share>%)?")]
    private static partial Regex Number();
}
