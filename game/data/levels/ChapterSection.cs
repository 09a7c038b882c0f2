using Engine.Maths;
using Framework.Base;

namespace Game.Data;

public enum LevelDifficulty { Easy = 1, Normal = 2, Hard = 3 }

/// <summary>A place on the world map, with levels of its own.</summary>
public partial class ChapterSectionEntityGen
{
    /// <summary>The boxes for each difficulty, with the required stars and the id of the award.</summary>
    public Dictionary<LevelDifficulty, List<int2>> ChapterSectionStarBoxAwards = [];

    public float3 MapPos;

    /// <summary>Reads the cells that contain several values.</summary>
    internal void Init()
    {
        ChapterSectionStarBoxAwards = [];
        foreach (var entry in StarAward.Split(','))
        {
            var sides = entry.Split('=');
            if (sides.Length != 2 || !Cells.TryRead(sides[0], out int difficulty))
                continue;
            ChapterSectionStarBoxAwards.Add((LevelDifficulty)difficulty, Cells.ReadPair(sides[1]) is { } box ? [box] : []);
        }
        if (Cells.ReadPlace(MapPosSer) is [var x, var y, var z, ..])
            MapPos = new(x, y, z);
        else
            Log.Error("ChapterSection Error Config Data,MapPosSer,Id = {0}", Id);
    }
}

public partial class ChapterSectionDBModelGen
{
    public override void OnLoaded()
    {
        base.OnLoaded();
        foreach (var section in Values)
            section.Init();
    }
}
