/*
 * Drives a SkinningAnimatorRuntime by hand, with no scene around it, and checks the frame, fade
 * and step count it reports. xUnit builds a new instance of the class for each test case, so the
 * constructor gives the same clips and states to a fresh animator. The tests feed it time through
 * Update, ground through Walk and conditions through SetStatus and SetTrigger.
 */
using Engine.Motion;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;

namespace Framework.Tests.Presentation;

public sealed class SkinningAnimatorTests
{
    private static readonly int Wave = Animator.Id("Wave"), StopWaving = Animator.Id("Wave_Stop"),
        Fall = Animator.Id("Fall"), Flinch = Animator.Id("Flinch");

    private readonly SkinningAnimatorRuntime _animator = new();

    /// <summary>
    /// The last two states share the keys Fall and Wave but must not be chosen: one has a clip of
    /// zero frames, the other is disabled.
    /// </summary>
    public SkinningAnimatorTests() => _animator.Initialize(
        [Clip("stand", 40, 20, 0.05f), Clip("go", 60, 10, 0.1f, stride: 2),
            Clip("wave", 70, 10, 0.1f), Clip("fall", 100, 10, 0.1f), Clip("nothing", 0, 0, 1)],
        new()
        {
            States =
            [
                new() { Type = SkinningAnimatorStateType.Loop, Animation = "stand", Priority = 1, Fade = 0.2f },
                new() { Type = SkinningAnimatorStateType.Loop, Animation = "go",
                    Condition = new() { Type = FlagsConditionType.HasAny, Value = SkinningAnimatorStateCondition.Moving } },
                new() { Type = SkinningAnimatorStateType.Loop, Animation = "wave", Key = "Wave", StopEvent = true },
                new() { Type = SkinningAnimatorStateType.StopLast, Animation = "fall", Key = "Fall" },
                new() { Animation = "wave", Key = "Flinch", Yields = true },
                new() { Animation = "nothing", Key = "Fall", Priority = 5 },
                new() { Animation = "fall", Key = "Wave", Priority = 5, m_Enabled = false },
            ],
        });

    /// <summary>
    /// The frame is the clip's index plus the whole steps of 0.05 s: 0.375 s makes 7.5 steps, so 40
    /// + 7. After seven loops of 1 s, 7.12 s leaves 0.12 s, so 40 + 2.
    /// </summary>
    [Theory]
    [InlineData(0.375f, 47)]
    [InlineData(1.1f, 42)]
    [InlineData(7.12f, 42)]
    public void A_loop_shows_the_frame_of_its_time_also_after_a_halt(float seconds, int frame)
    {
        _animator.Update(seconds);
        Assert.Equal(frame, _animator.Frame);
        Assert.Equal(seconds % 1 * 20, _animator.Moment.From - 40 + _animator.Moment.Part, 0.001);
    }

    [Fact]
    public void Who_goes_steps_with_the_ground_and_not_with_the_time()
    {
        _animator.SetStatus(SkinningAnimatorStateCondition.Moving);
        _animator.Update(3);
        Assert.Equal(60, _animator.Frame);
        // Half a unit of a stride of 2 is a quarter of ten frames, so 62, and it passes the mark
        // at 0.2. The 4 units below are two strides with two marks each: 1 + 4 = 5.
        _animator.Walk(0.5f);
        _animator.Update(0.01f);
        Assert.Equal(62, _animator.Frame);
        Assert.Equal(1, _animator.Steps);
        _animator.Walk(4);
        _animator.Update(0.01f);
        Assert.Equal(5, _animator.Steps);
        _animator.SetStatus(0);
        Assert.Equal(40, _animator.Frame);
        _animator.Update(0.05f);
        Assert.Equal(0.25, _animator.Fade, 0.001);
    }

    [Fact]
    public void A_trigger_counts_until_it_is_stopped_and_the_end_of_a_fall_stays()
    {
        _animator.SetTrigger(Wave);
        _animator.Update(0.25f);
        Assert.Equal(72, _animator.Frame);
        // Flinch yields, so the running wave keeps its frame, and the status Moving doesn't
        // replace it until Wave_Stop comes.
        _animator.SetTrigger(Flinch);
        _animator.SetStatus(SkinningAnimatorStateCondition.Moving);
        Assert.Equal(72, _animator.Frame);
        _animator.SetTrigger(StopWaving);
        Assert.Equal(60, _animator.Frame);

        _animator.SetTrigger(Fall);
        _animator.Update(1.01f);
        // The fall takes 1 s and then holds its last frame, 100 + 9, however much time follows.
        _animator.Update(5);
        Assert.Equal(109, _animator.Frame);
        _animator.Restart(0.5f);
        Assert.Equal(65, _animator.Frame);
        Assert.Equal(1f, _animator.Fade);
    }

    private static SkinningAnimationClip Clip(string name, int index, int count, float step, float stride = 0) => new()
    {
        Name = name,
        Index = index,
        Count = count,
        FrameStep = step,
        Loops = name != "fall",
        Stride = stride,
        Steps = stride > 0 ? [0.2f, 0.7f] : [],
    };
}
