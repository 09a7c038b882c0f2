/*
 * Checks in one picture that health bars, flying numbers, effects and a dying unit stay with their
 * bodies. The units are put on a Battlefield and brought in by a few fast ticks, then one is
 * killed and given time to fall. After that, back at normal speed, health, numbers and effects are
 * set, and some more frames lead up to the picture.
 */
using Engine.Drawing;
using Engine.Entities;
using Framework.Presentation;
using Framework.World;

namespace Gallery.Tests.Presentation;

public sealed class BodyTests
{
    [Fact]
    public void Bars_numbers_and_effects_keep_with_their_units_and_who_dies_falls_down()
    {
        using var gallery = new Gallery(1280, 720);
        using var field = new Battlefield();
        var feature = new HudFeature();
        Pipeline.Add(feature);
        try
        {
            string[] enemies = ["enemy_runner", "enemy_brute", "enemy_shell", "enemy_spitter", "enemy_wasp", "enemy_guard"];
            // The six enemies start at x = -12, -8 and so on up to 8, and walk along +X. The
            // places in this list matter, as the steps below pick units by index.
            var hurt = enemies.Select((model, i) => field.Put(model, "bar_enemy", new(i * 4 - 12, 0, 3), 90, speed: 2)).ToList();
            hurt.Add(field.Put("boss_maw", "bar_boss", new(8, 0, -4), 270, speed: 1));
            hurt.Add(field.Put("hero_lancer", "bar_hero", new(-2, 0, -2), 30));
            hurt.Add(field.Put("hero_mason", "bar_hero", new(2, 0, -3), 0));
            hurt.Add(field.Put("tower_bolt", "bar_ally", new(-7, 0, -4), 0));
            field.Put("tower_mortar", "bar_ally", new(-11, 0, -4), 0);
            var calm = field.Put("hero_bellman", "hero_stars_three", new(-5, 0, -7), 0);
            var furious = field.Put("hero_archer", "hero_stars_three", new(0, 0, -7), 0);
            // Few frames are enough for what leads up to the picture.
            field.World.PlaySpeed = 6;
            // Units come with a tick, so these frames must pass before Change can find them.
            Gallery.LookAway(() => field.Run(gallery, 4));
            var dying = hurt[1];
            field.Change<EntityLived>(dying, lived =>
            {
                lived.Kill(0);
                return lived;
            });
            Gallery.LookAway(() => field.Run(gallery, 10));
            field.World.PlaySpeed = 1;
            // Health falls with the index, from 90 for the first to 9 for the last, and the dying
            // one gets 0. As all are below 100, the bars that show when not full appear.
            for (var i = 0; i < hurt.Count; i++)
                field.Change<EntityResources>(hurt[i], life => life with { Hp = i == 1 ? 0 : 90 - i * 9 });
            // The two heroes with stars differ just in their fury, 900 against 1000, so the
            // picture shows both states of that bar.
            field.Change<EntityResources>(calm, life => life with { Hp = 60, Fury = 900 });
            field.Change<EntityResources>(furious, life => life with { Hp = 60, Fury = 1000 });
            Tell(field, hurt[0], HitClassify.Physics, 37);
            Tell(field, hurt[2], HitClassify.Physics, 215, HitStatus.Critical);
            Tell(field, hurt[7], HitClassify.RegainHp, 70);
            Tell(field, hurt[8], HitClassify.Physics, 1468, camp: EntityCamp.CampA);
            field.Play("status_shield", hurt[7]);
            field.Play("status_burn", hurt[2]);
            field.Play("lens_beam", hurt[9], hurt[3]);
            Gallery.LookAway(() => field.Run(gallery, 13));
            field.Run(gallery);
            gallery.ShouldLookLike("bodies");
        }
        finally { Pipeline.Remove(feature); }
    }

    /// <summary>
    /// Queues a number at the place where the unit is now. The health itself is set separately by
    /// Change.
    /// </summary>
    private static void Tell(
        Battlefield field, int who, HitClassify classify, float value,
        HitStatus status = HitStatus.Nothing, EntityCamp camp = EntityCamp.CampB) =>
        field.World.GetEcsSystem<FlutterSystem>()!.Events.Enqueue(
            field.World.EntityManager.Get<Translation>(field.Find(who)).Value,
            new(classify, 0, HitFunctionType.MinusResources, EntityResourceType.Hp, status, value), camp);
}
