namespace Tools;

/// <summary>Tables and saves name config assets by their ids, so no two may have the same.</summary>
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
            if (!taken.TryAdd(number, config))
                yield return $"{config}: {taken[number]} has the same number, {number}";
        }
    }
}
