/*
 * Holds the screen names in the fields of all records against the keys that have a view, once
 * UIDefines is initialised.
 */
using Engine.Content;
using Framework.Ui;
using Game.Screens;

namespace Tools;

/// <summary>What maps, guides and scenes open by its name is a screen of the game.</summary>
public sealed class NamedScreens : IContentCheck
{
    private static readonly string[] Fields = ["MainUI", "UIName", "UI"];

    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        UIDefines.Init();
        var screens = UIKey.All.Where(UIDefines.HasView).Select(key => key.Name).ToList();
        // A field holds the name itself or an object with the name under "Value"; absent and empty
        // names are passed over.
        return from record in content.Records
               from field in Fields
               let value = record.Place[field]
               let name = value?["Value"] ?? value
               where name is { Text.Length: > 0 } && !screens.Contains(name.Text)
               select name.Error($"there is no screen {name.Text}{Spelling.Suggest(name.Text, screens)}").Message;
    }
}
