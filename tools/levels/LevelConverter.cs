using Engine.Content;
using Engine.Maths;
using Framework.World;

namespace Tools;

/// <summary>
/// Makes the records of a level's map out of its file and of the tiles of its place: the map itself, with all that stands on it, and a
/// kind of entity for each gate, which owns the ways from there and brings the waves.
/// </summary>
public sealed class LevelConverter(ContentFolder content, string file, byte[] bytes) : MapConverter(content, file, bytes)
{
    public const string Extension = ".level";

    /// <summary>The height of the ways' ground.</summary>
    private const float WayHeight = -0.35f;

    /// <summary>Seconds for which a gate's marker stays after its last enemy has come.</summary>
    private const float TipAfterLast = 1;

    /// <summary>Waves whose enemies come in fewer seconds than this walk in two files, or each would hide the next.</summary>
    private const float Dense = 0.7f;

    /// <summary>The distance of both files from the middle of the way.</summary>
    private const float FileOffset = 0.5f;

    /// <summary>How far from the bastion's middle flights end: between its walls nobody would see who is there.</summary>
    private const float FlightEnd = 2.9f;

    /// <summary>The number of flights, which end beside each other: in one place all who fly would look like one.</summary>
    private const int Flights = 5;

    /// <summary>The degrees from the end of a flight to the next.</summary>
    private const float FlightTurn = 18;

    /// <summary>How far from the bastion's middle flights part.</summary>
    private const float FlightParting = 5;

    /// <summary>The tiles from the bastion's middle to the end of a way.</summary>
    private const int BastionSide = 2;

    protected override string Kind => "level";

    public override IEnumerable<AssetSource> Convert()
    {
        var level = RecordReader.ReadFile<LevelFile>(Root);
        FindTiles(level.Place);
        if (level.Map == 0)
            throw Root.Error("it has no Map, the number by which the table ChapterSectionLevel names it");
        for (var i = 0; i < level.Ruins.Length; i++)
        {
            if (FindLayer(level.Ruins[i]) != TileLayer.Field)
                throw Root["Ruins"]!.Items[i].Error("a ruin stands on open ground");
        }
        yield return Make("ground", "EntityDataAsset", WriteGround());
        for (var i = 0; i < level.Gates.Length; i++)
        {
            Check(Root["Gates"]!.Items[i], level.Gates[i], level.Bastion);
            yield return Make($"gate{i + 1}", "EntityDataAsset", WriteGate(level, level.Gates[i]));
        }
        if (level.Gates.Length > 0)
            yield return MakeWalk(level.Gates.Select(gate => gate.Way[0]), FindHeight);
        var map = Make("map", "MapNodeAsset", WriteMap(level));
        map.Id = level.Map;
        yield return map;
    }

    /// <summary>Names faults where they were written: in what is made of the gate nobody would find them.</summary>
    private void Check(AuthoredValue record, LevelGate gate, int2 bastion)
    {
        if (gate.Way.Length < 2)
            throw record.Error("a way has at least two ends");
        if (gate.Waves.Length == 0)
            throw record.Error("a gate has at least one wave");
        for (var i = 1; i < gate.Way.Length; i++)
        {
            var step = gate.Way[i] - gate.Way[i - 1];
            var before = i > 1 ? gate.Way[i - 1] - gate.Way[i - 2] : step;
            if (step.x * before.x + step.y * before.y < 0 || step == default)
                throw record["Way"]!.Items[i].Error("a way goes on to another tile, and never straight back");
        }
        for (var i = 0; i < gate.Waves.Length; i++)
        {
            var (wave, place) = (gate.Waves[i], record["Waves"]!.Items[i]);
            if (Content.Find(wave.Monster, typeof(EntityDataAsset)) == null)
                throw place.Error(Content.Miss(wave.Monster, typeof(EntityDataAsset), "enemy"));
            if (wave.Count < 1)
                throw place.Error("a wave has a Count of enemies");
            if (wave.At < 0)
                throw place.Error("a wave can't come before the fight");
            if (wave.Every <= 0 && wave.Count > 1)
                throw place.Error("its enemies would come all at once: Every is the time from one to the next");
        }
        var rest = bastion - gate.Way[^1];
        if (Math.Abs(rest.x) + Math.Abs(rest.y) != BastionSide || FindLayer(bastion) != TileLayer.Territory)
            throw record["Way"]!.Items[^1].Error($"a way ends {BastionSide} tiles before the Bastion, whose place is the middle K");
    }

    private string WriteMap(LevelFile level)
    {
        var gates = level.Gates.Select((gate, i) =>
            WriteEntity(Address($"gate{i + 1}"), gate.Way[0], Turn(gate.Way[0], gate.Way[1]), "CampB", WayHeight));
        var standing = level.Ruins.Select(ruin => WriteEntity("unit/ruin", ruin, 180, "Neutral", size: 1))
            .Prepend(WriteEntity("unit/bastion", level.Bastion, 180, "CampA", size: 3));
        return $$"""
            {
              "components": [
                { "$type": "InstancingRendererManagerWrapper" },
                { "$type": "HybridAppearanceManagerWrapper" },
                { "$type": "PresentationRegisterWrapper" },
                { "$type": "OutlineManagerWrapper" },
                { "$type": "FootprintManagerWrapper" },
                { "$type": "MapSceneWrapper", "Scene": "{{level.Place}}" },
                { "$type": "MapCameraConfigWrapper" },
                { "$type": "CombatMapMainWrapper", "MapConfig": "combat-config",
                  "monsterWaveInfos": [ {{Join(level.Gates.Select(WriteTips))}} ] },
                { "$type": "MapNavigationWrapper", "Asset": "{{Address("walk")}}" },
                { "$type": "MapStaticEntitiesWrapper", "Ground": "{{Address("ground")}}", "Batches": [
                  { "Key": "standing", "AutoCreate": true, "Entities": [ {{Join(standing)}} ] },
                  { "Key": "wave1", "Entities": [ {{Join(gates)}} ] } ] },
                { "$type": "OriginalNumberManagerWrapper", "Capacity": 512 },
                { "$type": "OriginalNumberInitManagerWrapper" },
                { "$type": "EcsWorldWrapper", "WorldAsset": "combat-world" },
                { "$type": "BastionAlarmWrapper", "Hit": "effect/base_hit", "Saved": "effect/victory", "Lost": "effect/defeat" },
                { "$type": "EnemyWaysWrapper", "Start": "effect/wave_start", "Ways": [
                  {{Join(level.Gates.SelectMany(gate => WriteArrows(level, gate)))}} ] }
              ]
            }
            """;
    }

    /// <summary>
    /// The height of a tile; null where nobody walks. Units also walk on open ground, where towers leave room between each other.
    /// </summary>
    private float? FindHeight(int2 tile) => FindLayer(tile) switch
    {
        TileLayer.Path => IsStreet(tile) ? 0 : WayHeight,
        TileLayer.Field => 0,
        _ => null,
    };

    private string WriteTips(LevelGate gate)
    {
        var waves = gate.Waves.Select(wave => Text($"[{wave.At}, {(wave.Count - 1) * wave.Every + TipAfterLast}]"));
        return $$"""{ "pos": {{WritePlace(gate.Way[0], WayHeight)}}, "timer": [ {{Join(waves)}} ] }""";
    }

    /// <summary>Writes the ways that are shown before a wave takes them.</summary>
    private IEnumerable<string> WriteArrows(LevelFile level, LevelGate gate)
    {
        foreach (var waves in gate.Waves.ToLookup(wave => wave.Flies, wave => Text($"{wave.At}")))
        {
            var way = waves.Key ? [gate.Way[0], level.Bastion] : gate.Way;
            var corners = way.Select(tile => WritePlace(tile, waves.Key ? 0 : WayHeight));
            yield return $$"""{ "Corners": [ {{Join(corners)}} ], "Times": [ {{Join(waves)}} ] }""";
        }
    }

    /// <summary>
    /// Writes the kind of a gate. Each wave is a track of one routine, which the gate launches when the fight begins. When the last is out,
    /// the gate closes.
    /// </summary>
    private string WriteGate(LevelFile level, LevelGate gate)
    {
        var end = gate.Waves.Max(wave => wave.At + wave.Count * wave.Every) + TipAfterLast;
        var tracks = gate.Waves.SelectMany(wave => WriteWave(wave, gate.Way))
            .Append(WriteTrack(Text($$"""{ "$type": "SkillDisposeAction", "m_Time": {{end}} }""")));
        return $$"""
            {
              "Name": "{{Address("gate")}}",
              "Template": "wave-gate",
              "components": [
                { "$type": "VertexPathInternalComponentWrapper", "Items": [
                  {{WriteWay(gate.Way)}},
                  {{Join(Enumerable.Range(1, Flights).Select(way => WriteFlight(gate.Way[0], level.Bastion, way)))}},
                  {{WriteWay(gate.Way, FileOffset)}}, {{WriteWay(gate.Way, -FileOffset)}} ] },
                { "$type": "LauncherWrapper", "data": { "Name": "waves", "Action": { "_Actions": [ {{Join(tracks)}} ] } } }
              ]
            }
            """;
    }

    private static string WriteTrack(string actions) => $$"""{ "$type": "NativeActionSequence", "_Actions": [ {{actions}} ] }""";

    private IEnumerable<string> WriteWave(LevelWave wave, int2[] way)
    {
        if (wave.Flies || wave.Every >= Dense || wave.Count < 2)
            return [WriteFile(wave, wave.At, wave.Count, wave.Every, WritePlace(way[0], WayHeight), 0)];
        var half = wave.Count / 2;
        return
        [
            WriteFile(wave, wave.At, wave.Count - half, wave.Every * 2, WriteBend(way, 0, FileOffset), Flights + 1),
            WriteFile(wave, wave.At + wave.Every, half, wave.Every * 2, WriteBend(way, 0, -FileOffset), Flights + 2),
        ];
    }

    /// <summary>
    /// Enemies that begin at this place, one after the other, and take the gate's way of this index. Those who fly take the flights in
    /// turn.
    /// </summary>
    private static string WriteFile(LevelWave wave, float at, int count, float every, string place, int way)
    {
        const string last = """{ "Scope": "Routine" }""";
        var turn = $$"""
            { "$type": "SkillCalculateIntAction", "A": {{last}}, "CalculateType": "Mod", "B": {{Flights}}, "Write": {{last}} },
            { "$type": "SkillCalculateIntAction", "A": {{last}}, "CalculateType": "Plus", "B": 1, "Write": {{last}} },
            """;
        return WriteTrack(Text($$"""
            { "$type": "NativeLoopContainer", "m_Time": {{at}}, "m_Duration": {{count * every}}, "Loop": {{count}}, "_Actions": [
              {{(wave.Flies ? turn : "")}}
              { "$type": "SkillSpawnEntityAction", "Entity": "{{wave.Monster}}", "Camp": "FixedB", "Postprocess": [
                { "$type": "EntityPositionPostprocessorAction", "Position": {{place}} },
                { "$type": "EntityVertexPathPostprocessorAction", "Value": "Master", "Index": {{(wave.Flies ? last : way)}} } ] } ] }
            """));
    }

    private string WriteWay(int2[] way, float offset = 0) => WritePath(way.Select((_, i) => WriteBend(way, i, offset)));

    /// <summary>The first flight ends in the middle, the others in turn to its right and to its left.</summary>
    private string WriteFlight(int2 start, int2 bastion, int way)
    {
        var back = float2.Normalize(new(start.x - bastion.x, start.y - bastion.y));
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(way / 2 * (way % 2 == 0 ? FlightTurn : -FlightTurn)));
        var end = FlightEnd * new float2(back.X * cos - back.Y * sin, back.X * sin + back.Y * cos);
        return WritePath([WritePlace(start, 0), WritePlace(bastion, 0, FlightParting * back), WritePlace(bastion, 0, end)]);
    }

    private static string WritePath(IEnumerable<string> vertices) =>
        $$"""{ "Type": "StaticGlobal", "Path": { "Vertices": [ {{Join(vertices)}} ] } }""";

    /// <summary>The place of a bend if the whole way runs this far to the right of its tiles' middle.</summary>
    private string WriteBend(int2[] way, int bend, float offset)
    {
        var before = Right(Math.Max(bend, 1));
        var after = Right(Math.Min(bend + 1, way.Length - 1));
        return WritePlace(way[bend], WayHeight, (before + after) * offset / (1 + float2.Dot(before, after)));

        float2 Right(int end) => float2.Normalize(new(way[end].y - way[end - 1].y, way[end - 1].x - way[end].x));
    }

    /// <param name="kind">The address of its kind.</param>
    /// <param name="tile">The tile of its middle.</param>
    /// <param name="direction">The direction that it faces, in degrees.</param>
    /// <param name="camp">The camp to which it belongs.</param>
    /// <param name="height">The height at which it stands if it occupies no tiles.</param>
    /// <param name="size">The number of tiles that it occupies in each direction.</param>
    private string WriteEntity(string kind, int2 tile, float direction, string camp, float height = 0, int size = 0) => Text($$"""
        {
          "Kind": "{{kind}}", "Position": {{WritePlace(tile, height)}}, "Direction": {{direction}}, "Camp": "{{camp}}",
          "Tiles": [{{tile.x - size / 2}}, {{tile.y - size / 2}}, {{size}}, {{size}}]
        }
        """);

    /// <summary>The direction from one tile to another in degrees.</summary>
    private static float Turn(int2 from, int2 to) => float.RadiansToDegrees(MathF.Atan2(to.x - from.x, to.y - from.y));
}
