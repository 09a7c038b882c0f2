/*
 * Spawns a ground of four tiles on a BodyStage and checks which models TiledMapRenderer shows on
 * them. Two render entries choose by tile layer and status; the test marks tiles, ticks and
 * compares a string with one sign per tile. Keeper wraps the real component so that the test can
 * reach the renderer made for the body.
 */
using Framework.Map;
using Framework.Presentation;
using Framework.Tests.Map;
using Framework.World;

namespace Framework.Tests.Presentation;

public sealed unsafe class TiledMapRendererTests : IDisposable
{
    private const int Ground = 1101;

    private readonly BodyStage _stage = new(new TiledMapInitializeSystemWrapper());

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Tiles_show_what_they_are_and_how_they_are_marked()
    {
        var keeper = new Keeper
        {
            Wrapped = new()
            {
                Renders =
                [
                    new() { Asset = new(_stage.AddModel(1)), LayerMask = TileLayerMask.Field },
                    new() { Asset = new(_stage.AddModel(2)),
                        LayerMask = TileLayerMask.Field | TileLayerMask.Path, StatusMask = TileStatusMask.Candidate },
                ],
            },
        };
        var body = new CommonBodyWrapper { data = new() { components = { keeper } } };
        _stage.Kinds.Add(Ground, new EntityStaticWrapper(), new ActorEntityWrapper(),
            new TiledMapWrapper { data = TileStage.Read(".=~.") }, body);
        var ground = _stage.Spawn(Ground);
        var map = _stage.Stage.Get<TiledMap>(ground).Map;
        // Model 1 stands on both fields at the ends. Of the two tiles between them, the second
        // later shows model 2 as a candidate, the third shows nothing even then.
        Assert.Equal("1--1", Draw());

        map[1]->SetStatus(TileStatus.Candidate, true);
        map[2]->SetStatus(TileStatus.Candidate, true);
        map[3]->SetStatus(TileStatus.Candidate, true);
        Assert.Equal("12-3", Draw());
        // Appearances hold two places per tile, one for each render entry: place 3 is tile 1 × 2 +
        // entry 1.
        Assert.Equal(map.IndexCenter(new(1, 0)), keeper.Made!.Appearances[3]!.Position);
        map[3]->SetStatus(TileStatus.Candidate, false);
        Assert.Equal("12-1", Draw());

        _stage.Stage.Node(ground)->SetDispose();
        Assert.Equal("----", Draw());

        // Adds 1 for the first model and 2 for the second, so 3 means both and a dash neither.
        // Since it reads from Keeper, it still works when the body has gone.
        string Draw()
        {
            _stage.Stage.Tick(2);
            var shown = keeper.Made!.Appearances.ToArray();
            return string.Concat(shown.Chunk(2).Select(tile => (tile[0] != null ? 1 : 0) + (tile[1] != null ? 2 : 0))
                .Select(sum => sum == 0 ? "-" : $"{sum}"));
        }
    }

    /// <summary>Lets the test see the part of the one body.</summary>
    private sealed class Keeper : IActorBodyComponentWrapper
    {
        public required TiledMapRendererWrapper Wrapped { get; init; }

        public TiledMapRenderer? Made { get; private set; }

        public IActorBodyComponent Create() => Made = (TiledMapRenderer)Wrapped.Create();
    }
}
