/*
 * Checks how long a skill hides the body of its master. The skill is read from JSON with one of
 * two presentation actions, launched on a runner, and the ticks in which the body is invisible are
 * counted.
 */
using Framework.Combat;
using Framework.Presentation;
using Framework.World;

namespace Framework.Tests.Presentation;

public sealed unsafe class SkillPresentationTests : IDisposable
{
    private const int Runner = 3001, Skill = 3002;

    private readonly BodyStage _stage = new(
        new PhysicsCollectionSystemWrapper(), new CollisionSystemWrapper(), new SkillSystemWrapper(), new DamageSystemWrapper());

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// At 30 ticks a second 0.2 seconds are 6 ticks. The interval lasts 0.1 seconds and ends the
    /// hiding after 3 ticks, although 9 seconds are authored for it.
    /// </summary>
    [Theory]
    [InlineData("SkillPresentationInstant", 0.2f, 6)]
    [InlineData("SkillPresentationInterval", 9, 3)]
    public void A_skill_shows_something_on_its_master_for_as_long_as_it_is_authored(string action, float seconds, int ticks)
    {
        // The seconds are written in the invariant culture, since a decimal comma would break the
        // JSON.
        _stage.Kinds.Read($$"""
            { "$type": "EntityDataAsset", "$id": {{Skill}}, "data": { "Name": "Vanish", "components": [
                { "$type": "EntityStaticWrapper" },
                { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [ { "$type": "NativeActionSequence", "_Actions": [
                  { "$type": "{{action}}", {{(action.EndsWith("Interval", StringComparison.Ordinal) ? "\"m_Duration\": 0.1," : "")}}
                    "Action": { "$type": "RpHide", "m_Duration": {{FormattableString.Invariant($"{seconds}")}} } } ] } ] } } }
            ] } }
            """);
        _stage.AddKind(Runner, new BodyPresentationWrapper()).Mask |= AppearanceOptions.Presentable;
        var runner = _stage.Spawn(Runner);
        var skill = _stage.Spawn(Skill, parent: runner);
        _stage.Stage.Tick(2);
        var input = _stage.Stage.Get<LauncherInput>(skill);
        // The launch is set for the coming frame, and the changed input has to be written back to
        // the entity to count.
        input.Launch(runner, _stage.Stage.World.Time.Frame + 1, default(float4), []);
        _stage.Stage.Set(skill, input);

        var hidden = 0;
        for (var i = 0; i < 30; i++)
        {
            _stage.Stage.Tick();
            hidden += _stage.Bodies[0].Visible ? 0 : 1;
        }
        // One tick more is allowed. Hiding that never ended would come near 30 and fail.
        Assert.InRange(hidden, ticks, ticks + 1);
    }
}
