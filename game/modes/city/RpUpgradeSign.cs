using Framework.Actions;
using Framework.Presentation;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>
/// An effect on a building that can be raised. It is only shown while the player could begin that at once, or only while he couldn't.
/// </summary>
public class RpUpgradeSign : RpPlayFX
{
    /// <summary>Whether the effect invites the player to raise the building.</summary>
    public bool Invites;

    public override IActionRuntime Runtime() => new Run(this);

    private sealed unsafe class Run(RpUpgradeSign data) : RpAbstractActionRuntime<RpUpgradeSign>(data)
    {
        private CityMainSystem? _city;

        /// <summary>The price of the next level. A raised building is a new one, with signs of its own.</summary>
        private List<ItemInfo> _price = [];

        private int _effect;

        protected override bool Enter(IRpContext context)
        {
            _city = context.System.World.GetEcsSystem<CityMainSystem>();
            if (_city == null || !_city.Nodes.TryGet(context.Body.Entity, out var building, EntityRequireLevel.NotDispose))
                return false;
            _price = _city.World.Require<CityBuildingDataManager>().GetNeedResUpgradeData(building->Id)!;
            return true;
        }

        protected override void Show(IRpContext context, float part)
        {
            // Once work has begun, the signs end with the next tick. They must not change before.
            if (!_city!.Nodes.TryGet(context.Body.Entity, out var building, EntityRequireLevel.NotDispose)
                || _city.GetState(building) != ConstructionStateType.Normal)
                return;
            if (_city.CanBeginWork(building, _price) != data.Invites)
                Leave(context);
            else if (_effect == 0 && context.System.FX is { } effects)
                _effect = data.Play(context, effects, Duration)?.InstanceId ?? 0;
        }

        protected override void Leave(IRpContext context)
        {
            context.System.FX?.Stop(_effect);
            _effect = 0;
        }
    }
}
