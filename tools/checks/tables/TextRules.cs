/*
 * Goes through the string columns of all tables by reflection and gives each cell to CheckText,
 * which looks for missing texts, stray blanks, Latin marks and texts too wide for their place.
 * Check then compares the tables with the constants in code: notices with TipIds and
 * TipsWithArgument, sounds with SoundEvents. It also follows talks to their next lines. The rules
 * for columns go by name alone, but Room goes by table and column. Problems are gathered in
 * TableRows, so one bad text doesn't keep the others from being checked.
 */
using System.Text.RegularExpressions;
using Game.Data;

namespace Tools;

/// <summary>What players read: written cleanly, short enough for its place, and all there.</summary>
internal static partial class TextRules
{
    /// <summary>
    /// These names count in whichever table they occur. A string column that isn't listed may be
    /// empty, but its text is still checked for marks.
    /// </summary>
    private static readonly string[] Needed =
        ["Name", "Desc", "Des", "RoleDesc", "Content", "TalkText", "DesShort", "Condition", "HeroDesc", "Counter"];

    /// <summary>Sentences, where blanks have no business. In names they part a number from what follows.</summary>
    private static readonly string[] Sentences = ["Desc", "Des", "RoleDesc", "Content", "TalkText", "Counter"];

    /// <summary>Notes of authors, which nobody else reads.</summary>
    private static readonly string[] Notes = ["Remarks", "Alias"];

    /// <summary>Notices that take an argument.</summary>
    private static readonly int[] TipsWithArgument =
    [
        TipIds.CardLevelTooLow, TipIds.InstituteTooLow, TipIds.StudyBefore, TipIds.BuildingMissing, TipIds.BuildingUnused,
        TipIds.BuildingLocked, TipIds.BuildingLimit, TipIds.MostLevels,
        TipIds.GoodsCostMissing, TipIds.DifficultyLocked, TipIds.SectionLocked, TipIds.LevelBefore, TipIds.MayorRisen, TipIds.Found,
        TipIds.BoxEarned, TipIds.StudyDone, TipIds.RaisingLimit, TipIds.StarForHealth, TipIds.StarForHealthShare,
        TipIds.FindAtWorks, TipIds.FindInHeap, TipIds.FindInFight, TipIds.FindInShop, TipIds.FindInTasks, TipIds.FindPerhapsInFight,
    ];

    /// <summary>The height of the letters, the width of a line and the number of lines that the screens have for a column.</summary>
    private static readonly Dictionary<(Type Table, string Column), (int Letter, int Width, int Lines)> Room = new()
    {
        [(typeof(CardBaseInfoEntityGen), "Name")] = (24, 176, 1),
        [(typeof(CardBaseInfoEntityGen), "RoleDesc")] = (24, 400, 5),
        [(typeof(CardSkillEntityGen), "Name")] = (24, 176, 1),
        [(typeof(CardSkillEntityGen), "Des")] = (24, 520, 4),
        [(typeof(FettersEntityGen), "Name")] = (24, 300, 1),
        [(typeof(FettersEntityGen), "Desc")] = (20, 460, 2),
        [(typeof(FettersEntityGen), "Condition")] = (20, 460, 2),
        [(typeof(CityBuildBaseInfoEntityGen), "Name")] = (24, 150, 1),
        [(typeof(CityBuildingConfigEntityGen), "Desc")] = (24, 540, 3),
        [(typeof(ChapterSectionLevelEntityGen), "Name")] = (36, 420, 1),
        [(typeof(ChapterSectionEntityGen), "Name")] = (36, 420, 1),
        [(typeof(ItemEntityGen), "Name")] = (24, 300, 1),
        [(typeof(ItemEntityGen), "Desc")] = (20, 216, 6),
        [(typeof(TechnologyTreeEntityGen), "Name")] = (20, 190, 1),
        [(typeof(TechnologyTreeEntityGen), "Desc")] = (24, 540, 4),
        [(typeof(TaskMainEntityGen), "DesShort")] = (24, 200, 1),
        [(typeof(TaskMainEntityGen), "Des")] = (24, 430, 1),
        [(typeof(MonsterWikiEntityGen), "Name")] = (28, 300, 1),
        [(typeof(MonsterWikiEntityGen), "Desc")] = (24, 540, 4),
        [(typeof(MonsterWikiEntityGen), "Counter")] = (24, 1000, 1),
        [(typeof(TalkEntityGen), "TalkText")] = (28, 1480, 2),
        [(typeof(LoadingTipEntityGen), "Content")] = (24, 1000, 1),
        [(typeof(CommonTipEntityGen), "Content")] = (24, 800, 1),
        [(typeof(ShopEntityGen), "Name")] = (24, 210, 1),
        [(typeof(BuffSkillInfoEntityGen), "Name")] = (28, 270, 1),
        [(typeof(BuffSkillInfoEntityGen), "Des")] = (20, 270, 3),
    };

    public static void Check(TableRows tables)
    {
        foreach (var table in tables.Tables)
        {
            // Only public fields are found here. A new string column is thus checked without a
            // change to this class, unless its name is among the Notes.
            foreach (var column in table.GetFields().Where(field => field.FieldType == typeof(string) && !Notes.Contains(field.Name)))
            {
                foreach (var row in tables.All(table))
                    CheckText(tables, row, column.Name, (string)column.GetValue(row)!);
            }
        }
        // GetRawConstantValue works only on constants, so each public field of TipIds has to be a
        // const int.
        tables.Need<CommonTipEntityGen>(typeof(TipIds).GetFields().Select(field => (int)field.GetRawConstantValue()!));
        foreach (var tip in tables.All<CommonTipEntityGen>())
        {
            // Both ways are refused: a listed notice without {0}, and {0} in a notice that isn't
            // listed. A new notice with an argument must therefore be added to TipsWithArgument
            // too.
            var takesOne = TipsWithArgument.Contains(tip.Id);
            var problem = takesOne
                ? "this notice says something about {0}"
                : "nothing is put in place of {0}, or TipsWithArgument lacks this notice";
            tables.Hold(tip.Content.Contains("{0}") == takesOne, tip, tip.Content, problem);
        }
        foreach (var talk in tables.All<TalkEntityGen>())
        {
            tables.ReferClip(talk, nameof(talk.LeftSpeakerModelAsset), talk.LeftSpeakerModelAnimator);
            tables.ReferClip(talk, nameof(talk.RightSpeakerModelAsset), talk.RightSpeakerModelAnimator);
            // A negative number ends the talk, so there is no row to look for.
            if (talk.NextTalkId < 0)
                continue;
            tables.Refer<TalkEntityGen>(talk, talk.NextTalkId);
            // As the numbers only rise along a talk, it can't come back to a line and must end.
            tables.Hold(talk.NextTalkId > talk.Id, talk, talk.NextTalkId, "a talk that goes back to earlier lines never ends");
        }
        // A field of SoundEvents holds either one name or an array of them; both are laid out in
        // one row of names. The null stands for the missing instance, so the fields have to be
        // static.
        tables.Need<AudioInfoEntityGen>(typeof(SoundEvents).GetFields()
            .SelectMany(field => field.GetValue(null) as string[] ?? [(string)field.GetValue(null)!]));
    }

    private static void CheckText(TableRows tables, GenDataTableEntityBase row, string column, string text)
    {
        tables.Hold(text.Length > 0 || !Needed.Contains(column), row, text, "this text is missing", column);
        // Rows of SkillNumberEntityGen are left out of the search for blanks even where their
        // column has the name of a sentence.
        var isSentence = Sentences.Contains(column) && row is not SkillNumberEntityGen;
        tables.Hold(!isSentence || !StrayBlank().IsMatch(text), row, text, $"there is a stray blank: {text}", column);
        tables.Hold(!LatinMark().IsMatch(text), row, text, $"Chinese texts have marks of their own: {text}", column);
        // The type must be exactly the one in Room, and a column without an entry there may be of
        // any length.
        if (!Room.TryGetValue((row.GetType(), column), out var room))
            return;
        // Lines end a little early, with a whole letter.
        var most = room.Lines == 1 ? room.Width : room.Width * room.Lines * 0.95f;
        // Each place for a number is measured as three digits: at height 24, {0} takes 3 × 0.57 ×
        // 24, about 41. A RoleDesc has 400 × 5 × 0.95 = 1900, enough for 79 Chinese letters (1896)
        // but not for 80 (1920).
        var width = MeasureWidth(Places().Replace(text, "999"), room.Letter);
        tables.Hold(width <= most, row, text, $"the text is {width:0} wide, and its place {most:0}: {text}", column);
    }

    /// <summary>Chinese letters are as wide as high, others a little more than half of that.</summary>
    private static float MeasureWidth(string text, int letter) => letter * Marks().Replace(text, "").Sum(one => one switch
    {
        > '\u2000' or '“' or '”' or '×' => 1,
        ' ' or '.' or ',' or '\'' or '-' => 0.3f,
        _ => 0.57f,
    });

    /// <summary>
    /// Finds a blank after a Chinese letter, two blanks in a row, and a blank before a Chinese
    /// letter unless a digit stands in front of it. So "3 张" passes, and "A 张" doesn't.
    /// </summary>
    [GeneratedRegex("[一-龥] |  |[^0-9] [一-龥]")]
    private static partial Regex StrayBlank();

    /// <summary>
    /// Only a mark directly behind a Chinese letter is found, so the comma in "1,000" and the colon
    /// in "A:" pass.
    /// </summary>
    [GeneratedRegex("[一-龥][,!?:;]")]
    private static partial Regex LatinMark();

    /// <summary>Where numbers are filled in.</summary>
    [GeneratedRegex(@"\{[\d,]+\}|\[\d+\]")]
    private static partial Regex Places();

    /// <summary>Colours and the like.</summary>
    [GeneratedRegex("<[^>]*>")]
    private static partial Regex Marks();
}
