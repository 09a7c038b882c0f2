using Engine.Content;
using Engine.Drawing;

namespace Framework.Combat;

/// <summary>A skill of a building, as a screen shows it.</summary>
[Authored]
public class SkillDescription
{
    /// <summary>The name of the picture.</summary>
    public string Icon = "";
    public string Desc = "";

    /// <summary>Whether the building has just got it.</summary>
    public bool IsNew;
}

/// <summary>A skill of a boss, as a screen shows it.</summary>
[Authored]
public class SkillIntroduction
{
    public AssetReference<Sprite>? SkillIcon;
    public string SkillIntroductionText = "";
}
