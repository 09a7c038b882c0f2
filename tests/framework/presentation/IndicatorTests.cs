/*
 * Checks how the indicators of an operation start and end their effects, by counting what lives in
 * the effect system of the stage. One test switches a container through its states, the other
 * restarts a single indicator whose effect lingers after its end. Both share a request whose
 * master is a runner spawned at X = 3.
 */
using Framework.Assets;
using Framework.Presentation;
using Framework.World;

namespace Framework.Tests.Presentation;

public sealed class IndicatorTests : IDisposable
{
    private const int Runner = 3001;

    private readonly BodyStage _stage = new(new FXSystemWrapper());
    private readonly OperationInputRequest _request;

    public IndicatorTests()
    {
        _stage.AddKind(Runner, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) });
        _request.Master = _stage.Spawn(Runner, new(3, 0, 0));
    }

    private FXSystem Effects => _stage.Bodies.FX!;

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Each_state_has_its_effect_which_follows_the_pointer()
    {
        var (fits, wrong) = (Show(2), Show(3));
        fits.StillDisplay = true;
        var container = new IndicatorContainer
        {
            Indicators = { new StateIndicator { Indicators = new() { CorrectAsset = fits, ErrorAsset = wrong } } },
        };
        container.Start(Effects, _request);
        Assert.Equal(0, Effects.Count);
        // Correct comes twice in a row and again after Error, yet the count stays at one: a
        // repeated state adds nothing and a new one replaces the old.
        foreach (var state in new[] { IndicatorState.Correct, IndicatorState.Correct, IndicatorState.Error, IndicatorState.Correct })
        {
            container.OnStateChange(state, float3.Zero, Quaternion.Identity, float3.One);
            Assert.Equal(1, Effects.Count);
        }
        // No asset is given for Succeed, so entering that state leaves no effect.
        container.OnStateChange(IndicatorState.Succeed, float3.Zero, Quaternion.Identity, float3.One);
        Assert.Equal(0, Effects.Count);
        container.OnStateChange(IndicatorState.Error, float3.Zero, Quaternion.Identity, float3.One);
        container.End();
        container.StateFXEnd();
        Assert.Equal(0, Effects.Count);
    }

    [Fact]
    public void One_effect_may_outlast_the_operation_for_a_while()
    {
        var indicator = new NormalIndicator { Asset = Show(2), DelayEndTime = 0.5f };
        indicator.Start(Effects, _request);
        indicator.End();
        // The delay of 0.5 seconds ends somewhere between these 5 ticks and the 25 reached below.
        _stage.Stage.Tick(5);
        Assert.Equal(1, Effects.Count);
        _stage.Stage.Tick(20);
        Assert.Equal(0, Effects.Count);

        // The next operation begins before the effect of the last one is over.
        indicator.Start(Effects, _request);
        indicator.End();
        indicator.Start(Effects, _request);
        // The count must be exactly one here: the old effect neither stays beside the new one nor
        // takes it along when its delay runs out.
        _stage.Stage.Tick(20);
        Assert.Equal(1, Effects.Count);

        // The next one begins in a world that shows nothing.
        indicator.End();
        indicator.Start(null, _request);
        // No tick lies in between, so the lingering effect has to go in the very call of Start and
        // not when its delay is over.
        Assert.Equal(0, Effects.Count);
    }

    private IndicatorStateAssetInfo Show(int model) => new() { Asset = new AppearanceAssetReference(_stage.AddModel(model)) };
}
