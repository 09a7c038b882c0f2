/*
 * Queues one made-up hit result at a body's mount when a run is entered, so the flutter system
 * shows a number without a real hit; there is nothing to restore on leaving.
 */
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Lets a text float up from a body, as after a hit.</summary>
public class RpFlutterText : RpAbstractAction
{
    public DummyId Mount = DummyId.TOP;
    public HitClassify Classify = HitClassify.Physics;
    public HitStatus Status;
    public int Value = 1;

    public override RpType Type => RpType.Invisible;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpFlutterText data) : RpAbstractActionRuntime<RpFlutterText>(data)
    {
        protected override bool Enter(IRpContext context)
        {
            var result = new HitResult(data.Classify, 0, HitFunctionType.PlusResources, EntityResourceType.Hp, data.Status, data.Value);
            // If the body yields no such mount, the text starts at the body's own position.
            var place = context.Body.GetDummy(data.Mount) ?? context.Body;
            // Without a flutter system no text is queued, yet the step still counts as entered.
            context.System.World.GetEcsSystem<FlutterSystem>()?.Events.Enqueue(place.Position, result);
            return true;
        }
    }
}
