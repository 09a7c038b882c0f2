namespace Game.Data;

/// <summary>The sound events that code plays. Their sounds stand in the table AudioInfo.</summary>
public static class SoundEvents
{
    /// <summary>Something isn't possible now.</summary>
    public const string Refused = "ui_common_notallowed_tip";

    public const string CatalogueClosed = "ui_common_close_card";
    public const string BuildingChosen = "ui_Button_Click_2";
    public const string BuildingUpgraded = "building_upgrade";
    public const string GoodsCollected = "collect";

    public const string CardTapped = "ui_open_role";
    public const string CardReplaced = "ui_common_mid";
    public const string CardTaken = "drag_start";
    public const string CardDropped = "drop";

    /// <summary>A card goes back, since it can't be where it was dropped.</summary>
    public const string CardRefused = "error";

    public const string SkillUpgraded = "ui_press_skill_upgrade";

    /// <summary>The base loses hit points.</summary>
    public const string BaseAlarm = "base_alarm";

    public const string SkillReady = "skill_ready";
    public const string SkillCast = "skill_cast";
    public const string ExpeditionOpened = "expedition_open";
    public const string LevelUp = "level_up";
    public const string Reward = "reward";

    /// <summary>Follows the sting of a victory or defeat.</summary>
    public const string CityMusic = "city";

    /// <summary>A syllable of a speaker without a voice of his own.</summary>
    public const string Syllable = "text";

    public const string GuideShown = "guide";
    public const string GuideFollowed = "guide_done";

    /// <summary>The last seconds before a wave, by their number from 1.</summary>
    public static readonly string[] Countdown = ["countdown_1", "countdown_2", "countdown_3"];

    /// <summary>The stars of a victory, one after another.</summary>
    public static readonly string[] Stars = ["star_1", "star_2", "star_3"];
}
