/*
 * Fills in the components of entities that were created in this tick. UnmanagedEntitySystem marks
 * each with an EntitySpawning, which holds the index of its template and the offset of its
 * request, either of which is skipped if negative. RestoreStaticJob follows both, and
 * InitializeBirthJob is dispatched after it, because it reads the state, lifetime and
 * classification that the first job may have written. The requests must stay in the spawner until
 * both jobs are complete; only then does the system clear them.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>Writes the initial values of new entities: first those of their templates, then those of their requests.</summary>
public unsafe struct RestoreStaticJob(in SystemState state) : IBatchJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<EntitySpawning> _spawnings = state.GetComponentHandle<EntitySpawning>(isReadOnly: true);
    private readonly ComponentHandle<EntityInstanceId> _instances = state.GetComponentHandle<EntityInstanceId>();
    /// <summary>
    /// Filled in the order of the serialisers, so the type number of a stored component selects its
    /// handle here and its serialiser in Read.
    /// </summary>
    private readonly DynamicTypeList _components = new(state, WorldValues.Of(state)->Serializers);

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var spawnings = batch.Get(_spawnings);
        var instances = batch.Get(_instances);
        for (var row = 0; row < entities.Length; row++)
        {
            // The world's singleton comes with -1, since it has no template and takes values only
            // from its request.
            if (spawnings[row].TemplateIndex >= 0)
                ReadTemplate(batch.Record, row, entities[row], spawnings[row].TemplateIndex);
        }
        // Requests come second, so that a stored value overwrites the one from the template.
        for (var row = 0; row < entities.Length; row++)
        {
            if (spawnings[row].SnapIndex < 0)
                continue;
            // SnapIndex is an offset into the stream, not the position of the request in it, hence
            // GetByOffset.
            var request = _world->Spawner.Snaps.GetByOffset(spawnings[row].SnapIndex);
            instances[row].Value = request.InstanceId;
            for (var i = request.First(); !i.IsNull; i = request.Next(i))
                Read(batch, row, entities[row], request.Get(i));
        }
    }

    private readonly void ReadTemplate(Chunk* chunk, int row, Entity entity, int template)
    {
        var values = _world->Templates[template]->StaticDataBuffer.Value;
        var archetype = chunk->Archetype;
        var entry = values->First;
        for (var i = 0; i < values->Count; i++, entry = entry->Next)
        {
            var place = entry->IdxInChunk;
            var stride = archetype->SizeOfs[place];
            // The place was stored with the template's data. If another type were there, the copy
            // would overwrite a foreign component. Unlike in Read, nothing here catches the
            // exception, so the rest of the batch is left unfilled.
            if (archetype->Types[place] != entry->ComType)
            {
                throw new Exception($"Entity {entity} templateIndex={template} Static TypeError {archetype->Types[place]} "
                    + $"but data is {entry->ComType}");
            }
            var component = Chunk.At(chunk, place, row);
            if (entry->IsBuffer)
            {
                var list = (BufferHeader*)component;
                // The size of an element follows from the total: 48 bytes for 4 elements give 12.
                // Old contents may be dropped, because the copy below writes all elements.
                BufferHeader.EnsureCapacity(list, entry->EleCount, entry->Bytes / entry->EleCount, 8, TrashMode.TrashOldData);
                list->Length = entry->EleCount;
                // From here the target is the elements instead of the header, so that both cases
                // share the copy below.
                component = BufferHeader.GetElementPointer(list);
            }
            else if (stride != entry->Bytes)
            {
                // A longer copy would run into the next row, a shorter one would leave part of the
                // value unset. Buffers are exempt, as their data isn't stored in the stride's
                // layout.
                throw new Exception($"Entity {entity} templateIndex ={template} component {entry->ComType} "
                    + $"stride {stride} != bytes{entry->Bytes}");
            }
            NativeMemory.Copy(entry->Data, component, entry->Bytes);
        }
    }

    /// <summary>
    /// Reads a stored component. If the entity doesn't have it, it is skipped. If it can't be read, the error is logged and the template's
    /// value stays.
    /// </summary>
    private readonly void Read(ChunkView batch, int row, Entity entity, ComponentSnap stored)
    {
        var handle = _components[stored.Type];
        if (!batch.Has(handle))
            return;
        var serializer = _world->Serializers.GetSerializerByIndex(stored.Type);
        try
        {
            if (!ComponentRegistry.IsBuffer(serializer.Type.TypeIndex))
            {
                // The bytes cover the whole column of the chunk, so row 3 of a 16-byte component
                // starts at byte 48.
                fixed (byte* components = batch.GetBytes(handle))
                    serializer.Read(components + row * serializer.TypeSize, stored, _world->Nodes.IdEntities);
                return;
            }
            var list = batch.GetBuffer(handle, row);
            var isEmpty = stored.BodyBytes == 0;
            // Checked before the resize, so that faulty data leaves the template's elements
            // untouched. An empty body has nothing to check or read, and only the length is set.
            if (!isEmpty && serializer.FindFault(stored) is { } fault)
                throw new InvalidDataException(fault);
            list.Resize(stored.ElementCount);
            if (!isEmpty)
                serializer.Read(BufferHeader.GetElementPointer(list.Header), stored, _world->Nodes.IdEntities);
        }
        catch (Exception exception)
        {
            // Caught for each component, so the remaining ones of the request are still read.
            Log.Error($"{entity} doesn't get its {serializer.Type}. {exception}");
        }
    }
}

/// <summary>Starts the lives of new entities, unless their requests contain the state.</summary>
public unsafe struct InitializeBirthJob(in SystemState state) : IBatchJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>();
    private readonly ComponentHandle<EntityTimeData> _times = state.GetComponentHandle<EntityTimeData>(isReadOnly: true);
    private readonly ComponentHandle<EntityClassify> _classifies = state.GetComponentHandle<EntityClassify>(isReadOnly: true);

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var lived = batch.Get(_lived);
        var times = batch.Get(_times);
        var classifies = batch.Get(_classifies);
        for (var i = 0; i < entities.Length; i++)
        {
            _world->Nodes[entities[i]]->Classify = classifies[i];
            // A state that came with the request is kept, so a restored entity doesn't start its
            // life again.
            if (lived[i].State == EntityLiveState.Uninitialized)
                lived[i].Initialize(_world->Time.Frame, times[i].Life);
        }
    }
}
