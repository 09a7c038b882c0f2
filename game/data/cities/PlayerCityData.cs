using System.Globalization;
using System.Text;
using Engine.Maths;
using Framework.Base;
using Framework.World;

namespace Game.Data;

/// <summary>The saved state of the city.</summary>
public class PlayerAll
{
    /// <summary>The time of the save, in seconds since 1970.</summary>
    public long Time;

    public List<PlayerCityData> Builds = [];

    /// <summary>The ids of the heroes who were in the city.</summary>
    public List<int> Heros = [];

    /// <summary>Whether the boost was on.</summary>
    public bool IsStartBoost;

    /// <summary>
    /// Reads a saved city. Unreadable buildings are skipped, and the text counts as damaged. Null if even the first part is unreadable.
    /// </summary>
    public static PlayerAll? Read(string text, out bool isDamaged)
    {
        var parts = text.Split('|');
        isDamaged = true;
        if (parts.Length < 3 || !long.TryParse(parts[0], CultureInfo.InvariantCulture, out var time)
            || !bool.TryParse(parts[1], out var isBoosted))
            return null;
        var all = new PlayerAll { Time = time, IsStartBoost = isBoosted, Heros = ReadHeroes(parts[2]) };
        foreach (var part in parts.AsSpan(3))
        {
            if (PlayerCityData.Read(part) is { } building)
                all.Builds.Add(building);
        }
        isDamaged = all.Builds.Count != parts.Length - 3;
        return all;
    }

    /// <summary>The text form for saves.</summary>
    public string Write()
    {
        var text = new StringBuilder().Append(CultureInfo.InvariantCulture, $"{Time}|{IsStartBoost}|").AppendJoin(',', Heros);
        foreach (var building in Builds)
            building.Write(text.Append('|'));
        return text.ToString();
    }

    private static List<int> ReadHeroes(string text)
    {
        var heroes = new List<int>();
        foreach (var part in text.Split(','))
        {
            if (Cells.TryRead(part, out int hero))
                heroes.Add(hero);
        }
        return heroes;
    }
}

/// <summary>The tiles of a saved building, including both corners.</summary>
public record struct TileRectRestore(short2 Max, short2 Min);

/// <summary>A saved building.</summary>
public struct PlayerCityData : IDataElement<int>
{
    private const int NumberCount = 34;

    /// <summary>The instance id at the time of the save.</summary>
    public int Id;

    /// <summary>The id of the building's config.</summary>
    public int EntityId;
    public int TypeId;
    public CityBuildingTypeFilter BuildingType;
    public TileRectRestore TileRectRestoreData;
    public Quaternion Rotation;

    /// <summary>The remaining frames of construction work.</summary>
    public int UpgradeFrame;
    public ConstructionStateType State;
    public ConstructionWorkType WorkType;
    public CityTimer Timer;

    /// <summary>The id of the stored item; -1 for the building's own product.</summary>
    public int WarehouseType;
    public int WarehouseCount;
    public TechnologyTreeEntity TechnologyTreeEntity;
    public ProductionEntity ProductionEntity;

    /// <summary>Whether the building still exists.</summary>
    public bool Enable;
    public float3 Postition;

    /// <summary>The progress of a worker who searches the building.</summary>
    public CityWorkState SearchState;

    public readonly int Key => Id;

    public readonly bool IsRuin => BuildingIds.IsRuin(EntityId);

    /// <summary>Reads a text that <see cref="Write"/> has written; null for any other text.</summary>
    internal static PlayerCityData? Read(string text)
    {
        var parts = text.Split(',');
        if (parts.Length != NumberCount)
            return null;
        var numbers = new NumberReader(parts);
        var building = new PlayerCityData
        {
            Id = numbers.Int(),
            EntityId = numbers.Int(),
            TypeId = numbers.Int(),
            BuildingType = (CityBuildingTypeFilter)numbers.Int(),
            TileRectRestoreData = new(new(numbers.Int(), numbers.Int()), new(numbers.Int(), numbers.Int())),
            Rotation = new(numbers.Float(), numbers.Float(), numbers.Float(), numbers.Float()),
            UpgradeFrame = numbers.Int(),
            State = (ConstructionStateType)numbers.Int(),
            WorkType = (ConstructionWorkType)numbers.Int(),
            Timer = new()
            {
                Type = (CityTimerType)numbers.Int(),
                Birth = numbers.Int(),
                End = numbers.Int(),
                Started = numbers.Bool(),
                AutoStart = numbers.Bool(),
                IsPause = numbers.Bool(),
            },
            WarehouseType = numbers.Int(),
            WarehouseCount = numbers.Int(),
            TechnologyTreeEntity = new(numbers.Int(), (CityWorkState)numbers.Int(), numbers.Int()),
            ProductionEntity = new() { ItemKey = numbers.Int(), UnitTimer = numbers.Int(), UnitCount = numbers.Int() },
            Enable = numbers.Bool(),
            Postition = new(numbers.Float(), numbers.Float(), numbers.Float()),
            SearchState = (CityWorkState)numbers.Int(),
        };
        return numbers.IsDamaged ? null : building;
    }

    /// <summary>Writes all values, in the order of the fields.</summary>
    internal readonly void Write(StringBuilder text)
    {
        var (max, min) = TileRectRestoreData;
        text.Append(CultureInfo.InvariantCulture, $"{Id},{EntityId},{TypeId},{(int)BuildingType},{max.x},{max.y},{min.x},{min.y}")
            .Append(CultureInfo.InvariantCulture, $",{Rotation.X},{Rotation.Y},{Rotation.Z},{Rotation.W}")
            .Append(CultureInfo.InvariantCulture, $",{UpgradeFrame},{(int)State},{(int)WorkType}")
            .Append(CultureInfo.InvariantCulture, $",{(int)Timer.Type},{Timer.Birth},{Timer.End}")
            .Append(CultureInfo.InvariantCulture, $",{Bit(Timer.Started)},{Bit(Timer.AutoStart)},{Bit(Timer.IsPause)}")
            .Append(CultureInfo.InvariantCulture, $",{WarehouseType},{WarehouseCount}")
            .Append(CultureInfo.InvariantCulture, $",{TechnologyTreeEntity.Id},{(int)TechnologyTreeEntity.State}")
            .Append(CultureInfo.InvariantCulture, $",{TechnologyTreeEntity.FrameCount}")
            .Append(CultureInfo.InvariantCulture, $",{ProductionEntity.ItemKey},{ProductionEntity.UnitTimer},{ProductionEntity.UnitCount}")
            .Append(CultureInfo.InvariantCulture, $",{Bit(Enable)},{Postition.X},{Postition.Y},{Postition.Z},{(int)SearchState}");

        static int Bit(bool value) => value ? 1 : 0;
    }

    private struct NumberReader(string[] parts)
    {
        private int _next;

        public bool IsDamaged { get; private set; }

        public int Int()
        {
            IsDamaged |= !Cells.TryRead(parts[_next++], out int number);
            return number;
        }

        public bool Bool() => Int() != 0;

        public float Float()
        {
            IsDamaged |= !float.TryParse(parts[_next++], NumberStyles.Float, CultureInfo.InvariantCulture, out var number)
                || !float.IsFinite(number);
            return number;
        }
    }
}

/// <summary>Selects the buildings that still exist.</summary>
public class BuildActiveFilter : IDataFilter<PlayerCityData>
{
    public bool Pass(PlayerCityData data) => data.Enable;
}

public class BuildTypeIDFilter : IDataFilter<PlayerCityData>
{
    public int typeId;

    public bool Pass(PlayerCityData data) => data.TypeId == typeId;
}

/// <summary>Selects buildings by their flags: they must have all included ones, and not all excluded ones.</summary>
public class BuildTypeFilter : IDataFilter<PlayerCityData>
{
    public CityBuildingTypeFilter Include;
    public CityBuildingTypeFilter Exclude;

    public bool Pass(PlayerCityData data) => data.BuildingType.HasFlag(Include) && !data.BuildingType.HasFlag(Exclude);
}
