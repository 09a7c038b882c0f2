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
        var sheet = TableKind.ReadSheet(table.Bytes, table.File);
        // Others tell of broken and doubled rows, and of cards without a unit.
        foreach (var row in sheet.Skip(2).Where(row => row.Count == sheet[0].Count).DistinctBy(row => row[0].Text))
        {
            if (content.Assets.Find(source => $"{source.Id}" == row[0].Text) is { } unit)
                yield return Make(content, table, row, unit);
        }
    }

    private static AssetSource Make(ContentFolder content, AssetSource table, List<AuthoredValue> row, AssetSource unit)
    {
        var id = CardPartIds.PropOf(unit.Id!.Value);
        var kind = AuthoredValue.Parse(unit.Bytes, unit.File)["data"];
        var template = kind?["Template"];
        if (kind != null && template == null)
            throw kind.Error("what a card brings has a Template, such as tower or hero");
        // Towers and heroes are put on other ground. Others tell of a template that isn't there.
        var aim = content.Find(template?.Text ?? "") == null ? "" : $"aim/{template!.Text}";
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
                { "$type": "OperationalRefWrapper", "Asset": "{{aim}}" }
              ]
            }
            """);
        card.Id = id;
        return card;

        AuthoredValue Read(string column) => row.Find(cell => cell.Name == column) ?? throw row[0].Error($"there is no column {column}");
    }
}
