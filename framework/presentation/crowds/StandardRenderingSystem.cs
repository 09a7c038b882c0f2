/*
 * Draws scenery entities in instanced batches. RenderUpdate runs a RenderingJob over the query,
 * and the job hands each chunk to Collect, which copies matrices, colours and texture offsets into
 * arrays of fixed size. Draw sends these off when the look changes, when the arrays are full and
 * once at the end. Count and LastRender describe the batch being filled, so chunks must be
 * collected one after another.
 */
using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Rendering;
using Framework.World;

namespace Framework.Presentation;

public class StandardRenderingSystemWrapper : CombatSystemWrapper<StandardRenderingSystem>;

/// <summary>Draws entities that are only scenery. Those that look alike share a draw call.</summary>
public sealed class StandardRenderingSystem : CombatSystem<StandardRenderingSystemWrapper>, IRenderUpdate
{
    /// <summary>The most instances in one draw call.</summary>
    private const int Capacity = 1023;

    private readonly float4x4[] Matrices = new float4x4[Capacity];
    private readonly float4[] Colors = new float4[Capacity];
    private readonly float4[] MainSTs = new float4[Capacity];
    private readonly PropertyBlock Block = new();
    private EntityQuery _query;

    /// <summary>The number of collected instances.</summary>
    private int Count;

    /// <summary>The index of their shared look; -1 for none.</summary>
    private int LastRender;

    public void RenderUpdate()
    {
        Count = 0;
        LastRender = -1;
        _query.RunBatches(new RenderingJob
        {
            System = this,
            Places = State.GetComponentHandle<WorldMatrix>(isReadOnly: true),
            Colors = State.GetComponentHandle<MainColor>(isReadOnly: true),
            MainSTs = State.GetComponentHandle<MainTextureST>(isReadOnly: true),
        });
        // Draws the rest, since Collect leaves a batch open until it is full or the look changes.
        Draw();
    }

    /// <summary>
    /// Colour and texture offset aren't required here, so Collect has to check each chunk for them.
    /// </summary>
    protected override void OnCreate() => _query = this.GetEntityQuery(RO<WorldMatrix>(), RO<SharedInstancingRenderer>());

    /// <summary>New scenery must appear in the baked shadows.</summary>
    protected override void OnStartRunning() => ShadowMapBaker.StaticDirty = true;

    /// <summary>Does nothing: the scenery is drawn in every frame, not only in ticks.</summary>
    protected override void OnUpdate() { }

    private void Collect(ChunkView chunk, in RenderingJob job)
    {
        if (chunk.SharedValue != LastRender)
        {
            // The collected instances still belong to the old look, so they must be drawn before
            // LastRender changes.
            Draw();
            LastRender = chunk.SharedValue;
        }
        for (var first = 0; first < chunk.Count;)
        {
            // Takes what fits and leaves the rest for the next round. With 1000 collected and a
            // chunk of 100, the first round takes 23 and draws 1023, and the second takes the
            // other 77.
            var count = Math.Min(Capacity - Count, chunk.Count - first);
            // The casts reinterpret the components' memory, so each component must hold exactly
            // its one value and nothing else.
            MemoryMarshal.Cast<WorldMatrix, float4x4>(chunk.Get(job.Places)).Slice(first, count).CopyTo(Matrices.AsSpan(Count));
            if (chunk.Has(job.Colors))
                MemoryMarshal.Cast<MainColor, float4>(chunk.Get(job.Colors)).Slice(first, count).CopyTo(Colors.AsSpan(Count));
            else
                Colors.AsSpan(Count, count).Fill(Colour.White);
            if (chunk.Has(job.MainSTs))
                MemoryMarshal.Cast<MainTextureST, float4>(chunk.Get(job.MainSTs)).Slice(first, count).CopyTo(MainSTs.AsSpan(Count));
            else
                MainSTs.AsSpan(Count, count).Fill(new(1, 1, 0, 0));
            first += count;
            Count += count;
            if (Count == Capacity)
                Draw();
        }
    }

    private void Draw()
    {
        // This is the case for the first chunk, where LastRender is still -1 and must not be
        // looked up, and after a batch that was exactly full.
        if (Count == 0)
            return;
        var look = State.EntityManager.GetShared<SharedInstancingRenderer>(LastRender);
        Block.Clear();
        // Both arrays are passed whole and may hold old values after Count. Only the matrices are
        // cut to Count.
        Block.SetVectors(MaterialConstant.COLOR, Colors);
        Block.SetVectors(MaterialConstant.BASE_MAP_ST, MainSTs);
        if (look is { Mesh: { } mesh, Material: { } material })
            DrawRequests.DrawInstanced(mesh, look.SubIndex, material, Matrices.AsSpan(0, Count), Block,
                look.CastingMode, look.ReceiveShadow, look.Layer);
        // Also reached when the look has no mesh or material: its instances are dropped and don't
        // leak into the next batch.
        Count = 0;
    }

    private struct RenderingJob : IBatchJob
    {
        public StandardRenderingSystem System;
        public ComponentHandle<WorldMatrix> Places;
        public ComponentHandle<MainColor> Colors;
        public ComponentHandle<MainTextureST> MainSTs;

        public readonly void Execute(ChunkView batch, int index) => System.Collect(batch, this);
    }
}

/// <summary>Would draw entities whose models are baked. This isn't implemented: updating it throws.</summary>
public sealed class SkinningRenderingSystem : CombatSystem
{
    protected override void OnUpdate() => throw new NotImplementedException();
}
