/*
 * Draws sheets on which each row is a unit and each column a moment of one of its clips, and
 * compares them with stored pictures. Strips works out the size of the sheet and the place of each
 * cell on the floor, and Play brings a unit to the wanted moment by stepping its animator there.
 * The units are posed one after the other, then a single frame shows them together.
 */
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Motion;
using Framework.Assets;
using Framework.World;

namespace Gallery.Tests.Presentation;

/// <summary>Film strips of what units do, a little smaller than the game shows them.</summary>
public sealed class MotionTests
{
    /// <summary>
    /// Five moments show a clip at 0, 0.25, 0.5, 0.75 and 1 of its length.
    /// </summary>
    private const int Moments = 5, CellWidth = 96, CellHeight = 90, LargeHeight = 130;
    private const float PixelsPerUnit = 28, Step = 1 / 60f;

    [Theory]
    [InlineData("heroes", 1, "walk attack hurt death",
        "worker foreman hero_lancer hero_mason hero_welder hero_archer hero_bellman hero_colossus")]
    [InlineData("enemies", 1, "walk attack hurt death",
        "enemy_runner enemy_brute enemy_wasp enemy_shell enemy_prism enemy_spitter enemy_mender enemy_canister enemy_carrier enemy_guard")]
    [InlineData("large", 0.7f, "walk attack skill death", "boss_maw boss_crane boss_furnace bastion enemy_gate")]
    [InlineData("towers", 1, "idle attack hurt death",
        "tower_bolt tower_mortar tower_arc tower_lens tower_pulse tower_bulwark tower_furnace tower_magnet tower_beacon tower_rail")]
    public void Strips(string picture, float scale, string clips, string models)
    {
        var (rows, columns) = (models.Split(' '), clips.Split(' '));
        var cellHeight = scale < 1 ? LargeHeight : CellHeight;
        // For the heroes this is 4 * 5 * 96 = 1920 by 8 * 90 = 720 pixels.
        var (width, height) = (columns.Length * Moments * CellWidth, rows.Length * cellHeight);
        using var gallery = new Gallery(width, height);
        // A scale below 1 makes the view cover more floor, so that large units fit into their
        // cells.
        using var studio = new Studio(width / PixelsPerUnit / scale, height / PixelsPerUnit / scale, isFlat: true);
        // Cells are even on the picture, so that rows lie farther apart on the floor.
        var (right, up) = (studio.Camera.Transform.Right, studio.Camera.Transform.Up);
        var away = Mathematics.Normalise(up with { Y = 0 });
        for (var row = 0; row < rows.Length; row++)
        {
            for (var column = 0; column < columns.Length * Moments; column++)
            {
                // The feet stand 0.85 of the way down a cell, which leaves room for the body. The
                // tilted camera shortens distances on the floor by Dot(up, away), so dividing by
                // it makes the rows come out cellHeight pixels apart.
                var place = right * ((column + 0.5f - columns.Length * Moments / 2f) * CellWidth / PixelsPerUnit / scale)
                    + away * ((rows.Length / 2f - row - 0.85f) * cellHeight / PixelsPerUnit / scale / Mathematics.Dot(up, away));
                Play(studio, rows[row], place, columns[column / Moments], column % Moments / (Moments - 1f));
            }
        }
        studio.Manager.LateUpdate();
        gallery.Run();

        gallery.ShouldLookLike($"motion-{picture}");
    }

    /// <summary>Lets a unit do something up to this part of its length. Who walks arrives at the place in that moment.</summary>
    private static void Play(Studio studio, string model, float3 place, string name, float part)
    {
        // A model without this clip leaves its cell empty.
        var clip = Shelf.Find(model).GetComponent<MovingModel>()!.Baked!.Clips.FirstOrDefault(clip => clip.Name == name)?.Animation;
        if (clip == null)
            return;
        var unit = studio.Put(model);
        var turn = Mathematics.FromEuler(new(0, 120, 0));
        // Who walks needs a round to get into step.
        var (isWalk, time) = (name == "walk", clip.Seconds * (name == "walk" ? 1 + part : part * 0.999f));
        // A walk moves by one stride per round of its clip, so the feet don't slide. The unit
        // therefore starts at place - way * time.
        var way = isWalk ? Mathematics.Rotate(turn, new(0, 0, clip.Stride / clip.Seconds)) : default;
        unit.Phase = 0;
        unit.Start();
        unit.Update(Step, place - way * time, turn, float3.One, turn, AppearanceOptions.Role);
        unit.Pose();
        if (isWalk)
            unit.Animator!.SetStatus(SkinningAnimatorStateCondition.Moving);
        else if (name != "idle")
            unit.Animator!.SetTrigger(Animator.Id(char.ToUpperInvariant(name[0]) + name[1..]));
        unit.Pose();
        // The last step is cut to what is left, so the clip stops at the exact time and a walker
        // exactly at its place. With 0.04 seconds the steps are 0.0167, 0.0167 and 0.0067. At time
        // 0 nothing runs and the starting pose stays.
        for (var left = time; left > 0; left -= Step)
        {
            unit.Update(MathF.Min(Step, left), place - way * MathF.Max(0, left - Step), turn, float3.One, turn, AppearanceOptions.Role);
            unit.Animator!.Update(MathF.Min(Step, left));
        }
    }
}
