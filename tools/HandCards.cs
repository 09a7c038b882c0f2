using System.Globalization;
using System.Text.Json;
using Engine.Content;
using Game.Data;

namespace Tools;

/// <summary>Makes the cards in the player's hand: each out of its row in their table, and of the unit that it brings.</summary>
internal static class HandCards
{
    private const string Table = "CardBaseInfo";

    public static IEnumerable<AssetSource> Make(ContentFolder content)
    {
        if (content.Find(Table) is not { } table)
            yield break;
        foreach (var row in TableKind.ReadSheet(table.Bytes, table.File).Skip(2))
        {
            // Others tell of cards without a unit.
            if (content.Assets.Find(source => $"{source.Id}" == row[0].Text) is { } unit)
                yield return Make(table, row, unit);
        }
    }

    private static AssetSource Make(AssetSource table, List<AuthoredValue> row, AssetSource unit)
    {
        var prop = Read("PropId");
        // Towers and heroes are put on other ground.
        var aim = AuthoredValue.Parse(unit.Bytes, unit.File)["data"]?["Template"]?.Text;
        if (!int.TryParse(prop.Text, CultureInfo.InvariantCulture, out var id))
            throw prop.Error($"'{prop.Text}' is no whole number");
        var card = AssetSource.OfRecord($"{table}/{id}", $"card/{id}", "EntityDataAsset", $$"""
            "data": {
              "Name": {{JsonSerializer.Serialize(Read("Name").Text)}},
              "Template": "card",
              "components": [
                { "$type": "EntityStaticWrapper", "TypeId": {{row[0].Text}},
                  "Options": "CachedInventory, ReserveSnapshot, DisposeChildren, DisposeMember", "Classifies": [
                    { "$type": "EntityTypeSegment", "Value": "Accessory" }, { "$type": "AccessoryTypeSegment", "Value": "Skill" },
                    { "$type": "SkillTypeSegment", "Value": "MainAttack" } ] },
                { "$type": "EntityDescription",
                  "Models": [ { "Asset": "{{Read("ModelAssets").Text}}", "Scale": {{Read("PropScale").Text}} } ] },
                { "$type": "OperationalRefWrapper", "Asset": "aim/{{aim}}" }
              ]
            }
            """);
        card.Id = id;
        return card;

        AuthoredValue Read(string column) => row.Find(cell => cell.Name == column) ?? throw row[0].Error($"there is no column {column}");
    }
}
