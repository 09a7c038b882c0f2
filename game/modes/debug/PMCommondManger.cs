using Engine.Content;
using Framework.Base;

namespace Game.Modes;

/// <summary>What a debug command does.</summary>
public enum PMType
{
    ChangeCollision,
    ShowSelectedArea,
    ShowCollisionArea,
    PassWave,
    RefreshSameTower,
    ChangePlayerSpeed,
    ChangeGameRes,
    UnLimitMP,
    UnLimitCityResource,
    ChangedResources,
    CreateMonster,
    None,
}

/// <summary>A button in the menu of the debug panel.</summary>
[Authored]
public abstract class PMCommondItem
{
    public string Name = "";
}

/// <summary>A word that can be typed as a command.</summary>
public class PMCommondDictionary : PMCommondItem
{
    /// <summary>The word, in small letters.</summary>
    public string Key = "";

    public PMType Type;

    /// <summary>The example that its button writes into the input.</summary>
    public string Template = "";

    /// <summary>Whether it has a button.</summary>
    public bool Enable = true;
}

/// <summary>A button that runs a whole command.</summary>
public class PMClickDictionary : PMCommondItem
{
    public string Commond = "";
}

public class PMCommondMangerWrapper : ConfigurableComponentWrapper<PMCommondManger>
{
    public List<PMCommondDictionary> _Commonds = [];
    public List<PMClickDictionary> _Shortcutkey = [];
}

/// <summary>Knows the debug commands, and keeps those that were given until a world carries them out.</summary>
public class PMCommondManger : ConfigurableComponent<PMCommondMangerWrapper>, IInitializable
{
    public Dictionary<string, PMType> CommondDictionary { get; } = [];

    /// <summary>The commands that wait, by their kinds.</summary>
    public Dictionary<PMType, PMItem> PMCommond { get; } = [];

    public void Initialize() => data._Commonds.ForEach(word => CommondDictionary.Add(word.Key, word.Type));

    public bool TryGetCommondType(string word, out PMType type)
    {
        if (CommondDictionary.TryGetValue(word, out type))
            return true;
        type = PMType.None;
        return false;
    }

    /// <summary>The name of the first command of this kind.</summary>
    public string GetCommondTip(PMType type) => data._Commonds.Find(word => word.Type == type)?.Name ?? "";
}

/// <summary>The values of a command that waits, by the ids that they are for.</summary>
public class PMItem
{
    public Dictionary<int, float3> Datas { get; } = [];
}
