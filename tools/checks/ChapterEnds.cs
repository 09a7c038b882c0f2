using Framework.Ui;
using Game.Data;
using Game.Screens;

namespace Tools;

/// <summary>The end of each chapter is also shown in the city, to whoever has closed the game before it.</summary>
public sealed class ChapterEnds : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var records = content.Records.ToList();
        var shown = records.Select(record => record.Record).OfType<NoviceGuideStepConfig>()
            .Where(step => step.GuideId == GuideMarks.ChapterEnd).Select(step => step.Step).ToHashSet();
        return from record in records
               let talk = record.Record as TellAfterLevel
               where talk?.Story != null && !shown.Contains(talk.LevelId)
               select record.Place["Story"]!.Error($"whoever closes the game before that never sees it: the Steps of app/CityScene.json need one "
                   + $"with the GuideId {GuideMarks.ChapterEnd} and the Step {talk.LevelId}").Message;
    }
}
