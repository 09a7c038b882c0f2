using System.Globalization;
using Engine.Content;
using Framework.World;

namespace Tools;

/// <summary>Finds the numbers of a skill that are read: by its own actions, those that it shares, and what it spawns with them.</summary>
internal sealed class SkillReads(ContentFolder content)
{
    private readonly ILookup<int, AuthoredValue> _kinds = content.Records
        .Where(one => one.Record is EntityData).ToLookup(one => ((EntityData)one.Record).Id, one => one.Place);

    /// <summary>The places of the numbers that a kind reads, which may stand inside another one.</summary>
    public HashSet<int> Of(int kind)
    {
        var read = new HashSet<int>();
        var followed = new HashSet<AssetSource>();
        foreach (var place in _kinds[kind])
            Look(place);
        return read;

        void Look(AuthoredValue value)
        {
            if (value["Scope"]?.Text == "LauncherNumber")
                read.Add(IndexOf(value));
            // What an accessory adds to its parent's numbers may be one of its own. It is its own master there.
            foreach (var modifer in value["Modifers"]?.Items ?? [])
            {
                if (modifer["Data"] is { } amount && amount["Scope"]?.Text == "MasterNumber")
                    read.Add(IndexOf(amount));
            }
            // Attachments name the number, and so does who asks for one of the launcher.
            var name = value["Entity"]?.Text == "Launcher" ? value["Type"] : value["Number"];
            if (Enum.TryParse<EntityNumberTypes>(name?.Text, out var type))
                read.Add((int)type);
            foreach (var part in value.Items)
            {
                if (part.Kind != AuthoredKind.Text)
                    Look(part);
                else if (content.Find(part.Text) is { Asset: not null, Kind: RecordKind } asset
                    && (asset.Asset is not EntityDataAsset || IsGivenNumbers(value, part)) && followed.Add(asset))
                    Look(AuthoredValue.Parse(asset.Packed!, asset.File));
            }
        }
    }

    private static int IndexOf(AuthoredValue address) =>
        address["Index"] is { } index ? int.Parse(index.Text, CultureInfo.InvariantCulture) : 0;

    private static bool IsGivenNumbers(AuthoredValue spawn, AuthoredValue kind) => kind.Name == "Entity"
        && spawn["Postprocess"]?.Items.Exists(step => step["$type"]?.Text == "EntityNumberPostprocessorAction") == true;
}
