using Engine.Content;
using Engine.Drawing;

namespace Framework.Combat;

/// <summary>A skill of a building, for screens.</summary>
[Authored]
public class SkillDescription
{
    /// <summary>The name of the icon.</summary>
    public string Icon = "";
    public string Desc = "";

    /// <summary>Whether the skill is new at this level.</summary>
    public bool IsNew;
}

/// <summary>A skill of a boss, for screens.</summary>
[Authored]
public class SkillIntroduction
{
    public AssetReference<Sprite>? SkillIcon;
    public string SkillIntroductionText = "";
}
