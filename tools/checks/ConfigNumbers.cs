/*
 * Reports assets and inner records whose numbers clash, by noting in one dictionary who took each
 * number first. The numbers of all assets go in before those of the records, so a clash between
 * the two is reported at the record.
 */
using Framework.Base;

namespace Tools;

/// <summary>Tables and saves name config assets by their ids, and skills inside them, so no two may have the same.</summary>
public sealed class ConfigNumbers : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var taken = new Dictionary<int, AssetSource>();
        foreach (var config in content.Assets)
        {
            if (config.Id is not { } number)
                continue;
            if (number is 0 or -1)
                yield return $"{config}: the number {number} stands for no asset";
            // The first owner stays, so of three assets with one number, the second and the third
            // are each reported against the first.
            if (!taken.TryAdd(number, config))
                yield return $"{config}: {taken[number]} has the same number, {number}";
        }
        foreach (var config in content.Assets)
        {
            foreach (var id in config.Records.Where(one => one.Record is SerializedIdentityData).Select(one => one.Place["Id"]))
            {
                if (id != null && !taken.TryAdd(id.AsNumber<int>(), config))
                    yield return id.Error($"{taken[id.AsNumber<int>()]} has the same number, {id.Text}").Message;
            }
        }
    }
}
