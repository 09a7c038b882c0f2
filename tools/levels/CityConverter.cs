/*
 * Turns a city file, with the tables HeroInfo and CityBuildingConfig, into the records that the
 * game loads. Convert reads the file, yields ground and walk map, reads heroes and levels, and
 * lets Check compare file and table before it writes buildings, cards, skills and, last, the map.
 * The Write methods only put JSON together, and rely on Check for lines, sizes and rows that fit.
 * Records refer to each other by address, so the part names given to Make must be the same as
 * those given to Address. A fault in the input is thrown as an error at its place in the file or
 * table.
 */
using System.Globalization;
using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Tools;

/// <summary>
/// Makes the records of a city out of its file and of the tables: the map with what stands in a new city, a kind of entity for each level
/// of each building, and a card for each building that can be built.
/// </summary>
public sealed class CityConverter(ContentFolder content, string file, byte[] bytes) : MapConverter(content, file, bytes)
{
    public const string Extension = ".city";

    /// <summary>The size of heroes beside the city's buildings, compared with that in fights.</summary>
    private const string HeroScale = "0.75";

    /// <summary>The level of buildings that are still being built: their site.</summary>
    private const int Site = 0;

    /// <summary>
    /// Convert makes these two records once, and WriteBuilding refers to them from each site and
    /// each ruin, so both sides have to use the same names.
    /// </summary>
    private const string SiteWork = "work/site", RuinWork = "work/ruin";

    /// <summary>The seconds between two checks whether a building has begun to work. Rounds last a multiple of it.</summary>
    private const float WorkCheck = 0.2f;

    /// <summary>Marks the tiles that are free while the player looks for a building's place.</summary>
    private const string FreeTiles = """
        , { "$type": "CommonBodyWrapper", "data": { "components": [
          { "$type": "TiledMapRendererWrapper",
            "Renders": [ { "Asset": "free_tile", "LayerMask": "Field", "StatusMask": "Candidate" } ] } ] } }
        """;

    /// <summary>A row of the table, with the address of its model, of which the game only gets the GUID.</summary>
    private sealed class BuildingLevel : CityBuildingConfigEntityGen
    {
        /// <summary>
        /// ReadLevel fills this through ReadModel, so it names a GameObject that the content has.
        /// HasRoom and WriteBuilding read it.
        /// </summary>
        public string Model = "";
    }

    protected override string Kind => "city";

    /// <summary>
    /// As an iterator, this runs only while its result is enumerated. An error from Check thus
    /// comes after ground, walk map and heroes have already been handed out.
    /// </summary>
    public override IEnumerable<AssetSource> Convert()
    {
        var city = RecordReader.ReadFile<CityFile>(Root);
        // FindHeight and CheckStanding ask for the layers of tiles, so the tiles are found before
        // either of them is used.
        FindTiles(city.Place);
        yield return Make("ground", "EntityDataAsset", WriteGround(FreeTiles));
        // The walk map starts from the tile of the first standing building, so a city file needs
        // at least one entry in Standing.
        yield return MakeWalk([city.Standing[0].Tile], FindHeight);
        // The list is complete before the first hero is yielded, and WriteMap needs it again for
        // the addresses.
        var heroes = ReadTable("HeroInfo", WriteHero);
        foreach (var hero in heroes)
            yield return hero;
        var levels = ReadTable("CityBuildingConfig", ReadLevel);
        // This has to come before the loop over the buildings: WriteBuilding and WriteCard don't
        // test sizes, models or effects again.
        Check(city, levels);
        var cards = new List<string>();
        foreach (var building in city.Buildings)
        {
            var ofType = levels.FindAll(level => BuildingIds.TypeOf(level.Id) == building.Type);
            foreach (var level in ofType)
                yield return Make($"{level.Id}", "EntityDataAsset", level.Id, WriteBuilding(building, level));
            yield return Make(NameWork(building), "EntityDataAsset", WriteWork(building.Work));
            // A building without a row of level 0 has no site from which it could be built, so it
            // gets its levels and its work, but no card.
            if (ofType.Find(level => level.Level == Site) is not { } site)
                continue;
            var card = Make($"card/{building.Type}", "EntityDataAsset", building.Type, WriteCard(building, site));
            cards.Add($"\"{card.Address}\"");
            yield return card;
        }
        // The list of cards is full only after the loop. The record then gets a fixed address in
        // place of the one that Make gave it.
        var assets = MakePlain("assets", "MainCityAssetsDBSO",
            $""" "CityMapAsset": "{Address("map")}", "BuildAssets": [ {Join(cards)} ] """);
        assets.Address = "MainCityAssets";
        yield return assets;
        yield return Make(SiteWork, "EntityDataAsset", WriteWork(city.SiteWork));
        yield return Make(RuinWork, "EntityDataAsset", WriteWork(new()));
        // Buildings of one size share a skill: three buildings on 2 by 2 tiles refer to the same
        // move-2x2, which must be made only once.
        foreach (var size in city.Buildings.Select(building => building.Size).Distinct())
            yield return Make(NameMove(size), "EntityDataAsset", WriteMove(size));
        // The map names the levels, cards and heroes made above, and gets its number from the city
        // file.
        yield return Make("map", "MapNodeAsset", city.Map, WriteMap(city, levels, heroes));
    }

    /// <summary>Each type of buildings that the table has needs a line here, and each line its rows there.</summary>
    private void Check(CityFile city, List<BuildingLevel> levels)
    {
        // Several rows belong to one type, one for each level, so the types are reduced to one of
        // each.
        var types = levels.Select(level => BuildingIds.TypeOf(level.Id)).Distinct().ToList();
        var lines = Root["Buildings"] ?? throw Root.Error("it has no Buildings");
        for (var i = 0; i < city.Buildings.Length; i++)
        {
            var building = city.Buildings[i];
            if (Array.FindIndex(city.Buildings, other => other.Type == building.Type) < i)
                throw lines.Items[i].Error($"{building.Type} has another line above");
            if (!types.Contains(building.Type))
                throw lines.Items[i].Error($"the table CityBuildingConfig has no rows for {building.Type}");
            if (building.Size.x < 1 || building.Size.y < 1)
                throw lines.Items[i].Error("a building stands on one tile at least");
            var ofType = levels.Where(level => BuildingIds.TypeOf(level.Id) == building.Type);
            // Each level may have another model, and all of them have to fit the one Size of the
            // building.
            if (ofType.FirstOrDefault(level => !HasRoom(building.Size, level.Model)) is { } large)
                throw (lines.Items[i]["Size"] ?? lines.Items[i]).Error($"the model {large.Model} stands on more tiles");
            if (building.Function != FunctionBuildingOperation.None && !building.Kinds.HasFlag(CityBuildingTypeFilter.Functional))
                throw lines.Items[i].Error($"without Functional among the Kinds, nobody gets to its {building.Function}");
            // A building without a Bubble is refused here as well, if one of its levels makes
            // something.
            if (building.Bubble is not (CityBubbleEffectType.ShowWarehouse or CityBubbleEffectType.ShowProducing)
                && ofType.Any(level => level.GetSpawnData() != null))
                throw (lines.Items[i]["Bubble"] ?? lines.Items[i]).Error("what it makes needs ShowWarehouse or ShowProducing");
            if (building.Work.Effect is { } effect && Content.Find(effect, typeof(Effect)) == null)
                throw lines.Items[i].Error(Content.Miss(effect, typeof(Effect)));
        }
        // The other direction: a type in the table without a line in the file. Find gives 0 if
        // there is none, and that passes.
        if (types.Find(type => !Array.Exists(city.Buildings, building => building.Type == type)) is var forgotten and not 0)
            throw lines.Error($"here belongs a line for {forgotten}, of which the table CityBuildingConfig has rows");
        // This comes last because it looks up the line and the size of each standing building,
        // which the checks above have made sure of.
        CheckStanding(city, levels);
    }

    /// <summary>What stands in a new city has rows, and open ground for itself.</summary>
    private void CheckStanding(CityFile city, List<BuildingLevel> levels)
    {
        var taken = new HashSet<int2>();
        for (var i = 0; i < city.Standing.Length; i++)
        {
            var (seed, place) = (city.Standing[i], Root["Standing"]!.Items[i]);
            if (!levels.Exists(level => level.Id == seed.Building))
                throw place.Error($"the table CityBuildingConfig has no row {seed.Building}");
            // The row exists, and each type with rows has a line by now, so the search can't come
            // back empty.
            var size = Array.Find(city.Buildings, building => building.Type == BuildingIds.TypeOf(seed.Building))!.Size;
            // Counts through the rectangle row by row from the seed's tile: with a size of 3 by 2,
            // number 4 is the offset (1, 1).
            for (var tile = 0; tile < size.x * size.y; tile++)
            {
                var at = seed.Tile + new int2(tile % size.x, tile / size.x);
                // Add gives false for a tile that an earlier building has taken, so overlapping
                // buildings are refused like those beside the open ground.
                if (FindLayer(at) != TileLayer.Field || !taken.Add(at))
                    throw place.Error($"there is no open ground for it at [{at.x}, {at.y}]");
            }
        }
    }

    /// <summary>
    /// A model that isn't found, has no header or names no pair of tiles passes, as there is
    /// nothing to compare. Otherwise width and depth must each fit: a model of 2 by 3 tiles is
    /// refused on 2 by 2.
    /// </summary>
    private bool HasRoom(int2 size, string model) =>
        Content.Find(model) is not { Kind.HasHeader: true } source
            || AuthoredValue.Parse(source.Bytes, source.File)["tiles"] is not { Items: [var width, var depth] }
            || (width.AsNumber<int>() <= size.x && depth.AsNumber<int>() <= size.y);

    /// <summary>
    /// Does the same as the Make without a number, and then sets the Id, for records that belong to
    /// a row of a table or to a type of building.
    /// </summary>
    private AssetSource Make(string part, string type, int id, string record)
    {
        var made = Make(part, type, record);
        made.Id = id;
        return made;
    }

    /// <summary>Workers and heroes walk on open ground and on ways, and over the grass if there is no other way out.</summary>
    private float? FindHeight(int2 tile) =>
        Contains(tile) && FindLayer(tile) is TileLayer.Field or TileLayer.Path or TileLayer.Empty ? 0 : null;

    /// <param name="name">The table's name.</param>
    /// <param name="read">Makes something of a row, whose cells it gets by the names of their columns.</param>
    private List<T> ReadTable<T>(string name, Func<Func<string, AuthoredValue>, T> read)
    {
        if (Content.Find(name) is not { } table)
            throw Root.Error($"there is no table {name}");
        // The first row holds the names of the columns, by which read gets its cells. The columns
        // asked for must therefore be in it.
        var rows = TableKind.ReadSheet(table.Bytes, table.File);
        // The second row is passed over like the first, and so is each row whose number of cells
        // differs from that of the header. The result is a finished list, so errors in cells show
        // up here and not later.
        return [.. rows.Skip(2).Where(row => row.Count == rows[0].Count)
            .Select(row => read(column => row[rows[0].FindIndex(cell => cell.Text == column)]))];
    }

    /// <summary>
    /// The error is thrown at the cell itself, so that the message leads to the row with the wrong
    /// model.
    /// </summary>
    private string ReadModel(Func<string, AuthoredValue> cell)
    {
        var model = cell("ModelAsset");
        return Content.Find(model.Text, typeof(GameObject)) == null
            ? throw model.Error(Content.Miss(model.Text, typeof(GameObject))) : model.Text;
    }

    private BuildingLevel ReadLevel(Func<string, AuthoredValue> cell)
    {
        var level = new BuildingLevel
        {
            Id = ReadNumber(cell("Id")),
            Name = cell("Name").Text,
            BuildTime = ReadNumber(cell("BuildTime")),
            SpawnData = cell("SpawnData").Text,
            CapacityData = cell("CapacityData").Text,
            Model = ReadModel(cell),
        };
        // The result is thrown away: this only tries whether the text can be read. WriteTasks and
        // Check read it again later, where an error could no longer point to the cell.
        try { level.GetSpawnData(); }
        catch (FormatException)
        {
            throw cell("SpawnData").Error("this is one item with its count and seconds, such as 30003,8,60, or null");
        }
        try { level.GetCapacityDataList(); }
        catch (FormatException)
        {
            throw cell("CapacityData").Error("this lists items with their room, such as 30003,400; -1 stands for what SpawnData makes");
        }
        return level;
    }

    /// <summary>
    /// Takes whole numbers with or without a sign; an empty cell or 1.5 is refused at its place.
    /// </summary>
    private static int ReadNumber(AuthoredValue cell) =>
        int.TryParse(cell.Text, CultureInfo.InvariantCulture, out var number) ? number : throw cell.Error("this is no whole number");

    /// <summary>A hero as he strolls through the city, under the address that his row names.</summary>
    private AssetSource WriteHero(Func<string, AuthoredValue> cell)
    {
        var id = ReadNumber(cell("Id"));
        var hero = Make($"hero/{id}", "EntityDataAsset", id, $$"""
            {
              "Name": "{{cell("RoleAsset").Text}}",
              "Template": "city-walker",
              "components": [
                { "$type": "EntityStaticWrapper", "Classifies": [
                  { "$type": "EntityTypeSegment", "Value": "Character" }, { "$type": "CharacterTypeSegment", "Value": "Hero" } ] },
                { "$type": "RobotEntityWrapper", "Type": "Hero" },
                { "$type": "CommonBodyWrapper", "data": { "components": [
                  { "$type": "BodyAppearanceWrapper", "Asset": "{{ReadModel(cell)}}",
                    "Scale": [{{HeroScale}}, {{HeroScale}}, {{HeroScale}}] } ] } }
              ]
            }
            """);
        // Replaces the address that Make gave. WriteMap takes the addresses from these records, so
        // it lists the heroes under the names in RoleAsset.
        hero.Address = cell("RoleAsset").Text;
        return hero;
    }

    /// <summary>
    /// For 2 by 3 tiles this gives move-2x3. Convert names the record by it and WriteBuilding
    /// refers to it, so both have to go through here.
    /// </summary>
    private static string NameMove(int2 size) => $"move-{size.x}x{size.y}";

    /// <summary>The skill by which buildings of a size are moved.</summary>
    private static string WriteMove(int2 size) =>
        $$"""{ "Name": "{{NameMove(size)}}", "Template": "city-move", "components": [ {{WriteAim(size)}} ] }""";

    /// <summary>The component that lets the player choose a rectangle of open ground with this size in tiles.</summary>
    private static string WriteAim(int2 size) => $$"""
        { "$type": "OperatableWrapper", "Operation": { "Type": "Rect", "MaxRange": 1000, "Indicator": "aim/building",
          "Fitting": { "patternSize": [{{size.x}}, {{size.y}}], "tileSize": [{{size.x}}, {{size.y}}] } } }
        """;

    private string WriteBuilding(CityFileBuilding building, BuildingLevel level)
    {
        // A level is in one of three states: ruin, site or ready. Only a ready building gets its
        // own kinds, function, tasks, arrival and skills; the other two get only what is needed to
        // raise or repair them.
        var isRuin = level.Level == CityBuildingDataManager.SpecialLevel;
        var isReady = level.Level != Site && !isRuin;
        // Kinds may hold several flags, which are written as one text with commas between them.
        var kinds = isRuin ? "Destroyed" : isReady ? $"{building.Kinds}" : "General";
        var function = isReady ? building.Function : FunctionBuildingOperation.None;
        // The body is a cylinder as wide as the shorter side, so a building on 2 by 3 tiles gets a
        // diameter of two tiles. With the longer side it would reach beyond its own ground.
        var side = Math.Min(building.Size.x, building.Size.y) * TileSize;
        // The negative scale turns models by 180 degrees: buildings face the viewer without being turned.
        return Text($$"""
            {
              "Name": "{{level.Name}}",
              "Template": "city-building",
              "components": [
                { "$type": "EntityStaticWrapper", "TypeId": {{building.Type}}, "Classifies": [
                  { "$type": "EntityTypeSegment", "Value": "Character" }, { "$type": "CharacterTypeSegment", "Value": "Building" } ] },
                { "$type": "StandOnTilesWrapper", "Size": [{{building.Size.x}}, {{building.Size.y}}] },
                { "$type": "PhysicsBodyCylinderWrapper", "Diameter": {{side}},
                  "Height": {{side}}, "Features": "Detectable, Selectable, Static" },
                { "$type": "CityBuildingInfoComponentWrapper", "Info": {
                  "ConstructionTime": {{level.BuildTime}}, "BuildingType": "{{kinds}}", "FunctionOperation": "{{function}}" } },
                {{(isReady ? WriteTasks(building, level) : "")}}
                { "$type": "CommonBodyWrapper", "data": { "components": [
                  { "$type": "BodyAppearanceWrapper", "Asset": "{{level.Model}}", "Scale": [-1, 1, -1] },
                  { "$type": "BodyPresentationWrapper", "StatusRpAsset": "show/city-building" } ] } }
              ],
              "Children": [
                { "Asset": "{{Address(NameMove(building.Size))}}" }, { "Asset": "city/take-over" },
                { "Asset": "{{FindEvolution(building, level.Level)}}" },
                { "Asset": "{{Address(isReady ? NameWork(building) : isRuin ? RuinWork : SiteWork)}}" }
                {{(isReady ? WriteArrival(level) : "")}}
                {{(isReady ? string.Concat(building.Skills.Select(skill => $$""", { "Asset": "{{skill}}" }""")) : "")}}
                {{(isReady && building.IsWorkshop ? """, { "Asset": "city/make" }""" : "")}} ]
            }
            """);
    }

    /// <summary>
    /// Depends on the type alone, so all ready levels of a building share one work skill.
    /// </summary>
    private static string NameWork(CityFileBuilding building) => $"work/{building.Type}";

    /// <summary>The skill that lets a building move as long as it works or is worked on.</summary>
    private static string WriteWork(CityFileWork work)
    {
        // The animation is part of each work; effect and sound are added only if the file names
        // them. Animation and effect last one round.
        var steps = new List<string> { Text($$"""{ "$type": "RpAnimator", "trigger": "Work", "m_Duration": {{work.Round}} }""") };
        if (work.Effect != null)
        {
            steps.Add(Text($$"""
                { "$type": "RpPlayFXMap", "Info": { "Asset": "{{work.Effect}}", "Mount": "{{work.Mount}}" }, "m_Duration": {{work.Round}} }
                """));
        }
        if (work.Sound != null)
            steps.Add($$"""{ "$type": "RpPlayAudioByEvent", "AudioEvent": "{{work.Sound}}" }""");
        var shown = steps.Select(step => $$"""{ "$type": "SkillPresentationInstant", "Action": {{step}} }""");
        // The cooldown ends half a check before the round does. With a round of 1 second it lasts
        // 0.9: the check at 0.8 still comes too early, and the one at 1.0 starts the next round.
        // With a full second, a small delay could push the start to 1.2.
        return Text($$"""
            {
              "Name": "运转",
              "components": [
                { "$type": "EntityStaticWrapper", "Classifies": [
                  { "$type": "EntityTypeSegment", "Value": "Accessory" }, { "$type": "AccessoryTypeSegment", "Value": "Skill" },
                  { "$type": "SkillTypeSegment", "Value": "Passive" } ] },
                { "$type": "LauncherEventListenerWrapper", "Listen": "Self", "Events": "ON_TIMER", "Timer": {{WorkCheck}} },
                { "$type": "LauncherConditionWrapper", "data": { "Action": { "_Actions": [
                  { "$type": "SkillActorStatusCondition", "Entity": "Master", "StatusMask": "BuildWorking, UnderConstruction" } ] } } },
                { "$type": "LauncherWrapper", "data": { "Name": "work", "Options": "IgnoreCannotAttack", "Action": { "_Actions": [
                  { "$type": "NativeActionSequence", "_Actions": [
                    { "$type": "SkillCooldownAction", "Value": {{work.Round - WorkCheck / 2}} }, {{Join(shown)}} ] } ] } } }
              ]
            }
            """);
    }

    /// <summary>The child skill that plays the arrival of a finished building.</summary>
    private static string WriteArrival(BuildingLevel level) =>
        $$""", { "Asset": "{{(level.Level == 1 ? "city/arrival-new" : "city/arrival-raised")}}" }""";

    /// <summary>The address of the skill that replaces the building by that of the next level.</summary>
    private static string FindEvolution(CityFileBuilding building, int level) => level switch
    {
        CityBuildingDataManager.SpecialLevel => "city/repair",
        Site when building.BringsWorker => "city/rise-with-worker",
        Site => "city/rise",
        _ when building.Kinds.HasFlag(CityBuildingTypeFilter.Production) => "city/rise-works",
        _ when building.Kinds.HasFlag(CityBuildingTypeFilter.Storage) => "city/rise-store",
        _ when building.Studies => "city/rise-institute",
        _ => "city/rise",
    };

    /// <summary>The components for the work of a finished building: production, storage, studies and search.</summary>
    private static string WriteTasks(CityFileBuilding building, BuildingLevel level)
    {
        // The parts are gathered in a list, because each of them may be missing and the commas
        // have to fit whatever is left.
        var parts = new List<string>();
        if (level.GetSpawnData() is { } made)
        {
            parts.Add(Text($$"""
                { "$type": "ProductionEntityWrapper", "ItemKey": {{made.ItemKey}},
                  "ProductionTime": {{made.SpawnUnitTime}}, "UnitCount": {{made.SpawnUnitCount}} }
                """));
            parts.Add("""{ "$type": "CityTimerWrapper", "Type": "Produce" }""");
        }
        // Only the first entry of the capacity counts; with no entry there is no warehouse.
        if (level.GetCapacityDataList() is [var room, ..])
        {
            // A building that makes something stores it under -1, which stands for what SpawnData
            // makes. If it makes nothing, or its bubble is ShowProducing, the item of the capacity
            // entry itself is the key.
            var isCollected = level.GetSpawnData() != null && building.Bubble != CityBubbleEffectType.ShowProducing;
            var item = isCollected ? -1 : room.Key;
            parts.Add(Text($$"""{ "$type": "WarehouseEntityWrapper", "Key": {{item}}, "MaxStorageCapacity": {{room.Num}} }"""));
        }
        if (building.Studies)
        {
            parts.Add("""{ "$type": "TechnologyTreeEntityWrapper" }""");
            parts.Add("""{ "$type": "CityTimerWrapper", "Type": "Development", "AutoStart": false }""");
        }
        // A SearchTime of 0 means that there is nothing to search. The timer for it doesn't start
        // by itself, and neither does the one for studies, unlike that for production.
        if (building.SearchTime > 0)
        {
            parts.Add(Text(
                $$"""{ "$type": "DebrisPilesEntityWrapper", "Time": {{building.SearchTime}}, "RewardIndex": {{building.Reward}} }"""));
            parts.Add("""{ "$type": "CityTimerWrapper", "Type": "Search", "AutoStart": false }""");
        }
        if (building.Bubble != null)
            parts.Add($$"""{ "$type": "CityBubbleEffectWrapper", "Type": "{{building.Bubble}}" }""");
        // WriteBuilding puts this in front of another component, so the comma belongs to the text
        // here, and an empty result must not leave one behind.
        return parts.Count == 0 ? "" : Join(parts) + ",";
    }

    /// <summary>
    /// The card carries the type as its TypeId, but the number of the site's row as its Key, since
    /// what it puts down is level 0. Its rectangle comes from the same WriteAim as that of the move
    /// skill.
    /// </summary>
    private static string WriteCard(CityFileBuilding building, BuildingLevel site) => Text($$"""
        {
          "Name": "{{site.Name}}",
          "Template": "city-card",
          "components": [
            { "$type": "EntityStaticWrapper", "TypeId": {{BuildingIds.TypeOf(site.Id)}}, "Classifies": [
              { "$type": "EntityTypeSegment", "Value": "Accessory" }, { "$type": "AccessoryTypeSegment", "Value": "Building" } ] },
            {{WriteAim(building.Size)}},
            { "$type": "CityBuildingCardComponentWrapper", "Key": {{site.Id}} }
          ]
        }
        """);

    private string WriteMap(CityFile city, List<BuildingLevel> levels, List<AssetSource> heroes)
    {
        // These parts must be the same as those Convert has made: one for each level, and a card
        // for each type with a site. Check makes sure that each type in the table has a line, so
        // none of the addresses lacks its record.
        var parts = levels.ConvertAll(level => $"{level.Id}");
        parts.AddRange(levels.Where(level => level.Level == Site).Select(site => $"card/{BuildingIds.TypeOf(site.Id)}"));
        return $$"""
            {
              "components": [
                { "$type": "InstancingRendererManagerWrapper" },
                { "$type": "HybridAppearanceManagerWrapper" },
                { "$type": "PresentationRegisterWrapper" },
                { "$type": "MapSceneWrapper", "Scene": "{{city.Place}}" },
                { "$type": "MapCameraConfigWrapper", "startFarDistance": 1.2, "startAnimTime": 1.2,
                  "easeType": "Cubic_EaseOut", "resetTime": 0.3, "resetEaseType": "Cubic_EaseOut" },
                { "$type": "MainCityConfigsWrapper", "MainUI": "{{city.Screen}}", "EditorDragingLimit": 120, "Builds": [
                  {{string.Join(", ", parts.Select(part => $"\"{Address(part)}\""))}} ], "Heros": [
                  "city/worker", {{string.Join(", ", heroes.Select(hero => $"\"{hero.Address}\""))}} ] },
                { "$type": "MapNavigationWrapper", "Asset": "{{Address("walk")}}" },
                { "$type": "MapStaticEntitiesWrapper", "Ground": "{{Address("ground")}}", "Batches": [
                  { "Key": "new", "Entities": [ {{Join(city.Standing.SelectMany(seed => WriteSeed(city, seed)))}} ] } ] },
                { "$type": "EcsWorldWrapper", "WorldAsset": "city-world" }
              ]
            }
            """;
    }

    /// <summary>A building of a new city, and before its door the worker who lives there.</summary>
    private IEnumerable<string> WriteSeed(CityFile city, CityFileSeed seed)
    {
        // CheckStanding has found a line for each seed before, so this isn't null.
        var building = Array.Find(city.Buildings, building => building.Type == BuildingIds.TypeOf(seed.Building))!;
        yield return Text($$"""
            { "Kind": "{{Address($"{seed.Building}")}}", "Camp": "CampA",
              "Tiles": [{{seed.Tile.x}}, {{seed.Tile.y}}, {{building.Size.x}}, {{building.Size.y}}] }
            """);
        // The worker stands one tile below the seed's own tile: for a building at (5, 7) that is
        // (5, 6).
        if (building.BringsWorker)
            yield return $$"""{ "Kind": "city/worker", "Position": {{WritePlace(seed.Tile - new int2(0, 1), 0)}} }""";
    }
}
