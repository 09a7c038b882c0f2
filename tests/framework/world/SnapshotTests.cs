/*
 * Tests how an entity's components are written into a snap, turned into text and read back onto
 * the values its kind already gave it. Spawn on an EntitySnapWriter begins a snap, Append or Write
 * adds components through their serializers, Serialize and SpawnPersistent carry it over as text,
 * and ComponentSerializer.Read merges one component into memory the test prepared. Two maps stand
 * for the living world: _instances leads from an entity to its instance id for writing, _entities
 * leads back for reading. Further tests fill a stream from jobs and feed the reader damaged texts.
 */
using Engine.Content;
using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Tests.World;

public sealed unsafe class SnapshotTests : IDisposable
{
    private const int Instance = 77;
    /// <summary>
    /// Fills the memory a component is read into, so that bytes Read left alone can be told from
    /// those it wrote.
    /// </summary>
    private const byte OfKind = 0x55;

    /// <summary>
    /// The only entity in both maps, so (6, 1) can't be written and instance id 99 can't be read.
    /// </summary>
    private static readonly Entity Known = new(5, 3);

    private readonly ComponentSerializerManager _serializers = new(64, AllocatorKind.Persistent);
    private readonly EntityInstanceQuery _instances = new(8);
    private readonly ParallelHashMap<int, Entity> _entities = new(8, AllocatorKind.Persistent);
    private readonly EntitySnapWriter _writer;
    private readonly EntitySnapWriter _reader;

    /// <summary>
    /// A static constructor runs before the instance field initializers, so these component types
    /// are registered by the time _serializers is built.
    /// </summary>
    static SnapshotTests() => ContentAssembly.Register(typeof(CombatWorld).Assembly);

    public SnapshotTests()
    {
        // The two maps must mirror each other: Append turns (5, 3) into 77, and Read turns 77 back
        // into (5, 3).
        _instances.Set(Known, Instance);
        _entities.Add(Instance, Known);
        _writer = new(1024, AllocatorKind.Persistent, _serializers);
        _reader = new(1024, AllocatorKind.Persistent, _serializers);
    }

    public void Dispose()
    {
        _serializers.Dispose();
        _instances.Dispose();
        _entities.Dispose();
        _writer.Dispose();
        _reader.Dispose();
    }

    /// <summary>Numbers and sizes are those of saves. What isn't taken from there stays as the entity's kind has it.</summary>
    [Theory]
    [InlineData(0, typeof(EntityParent), 4)]
    [InlineData(1, typeof(EntityGroup), 4)]
    [InlineData(2, typeof(EntityTarget), 4)]
    [InlineData(4, typeof(EntityLived), 12)]
    [InlineData(5, typeof(EntityCount), 4)]
    [InlineData(6, typeof(CombatTime), 4)]
    [InlineData(7, typeof(Translation), 12)]
    [InlineData(8, typeof(Rotation), 16)]
    [InlineData(9, typeof(Scale), 4)]
    [InlineData(10, typeof(Velocity), 16)]
    [InlineData(11, typeof(EntityNumber), 64)]
    [InlineData(12, typeof(EntityResources), 24)]
    [InlineData(13, typeof(EntityLevel), 4)]
    [InlineData(14, typeof(EntityCustomData), 4)]
    [InlineData(15, typeof(TileOccupier), 24)]
    [InlineData(16, typeof(WeightedSpawnEntityElement), 12)]
    [InlineData(17, typeof(MainPlayerComponent), 4, 0, 8)]
    [InlineData(18, typeof(AccessoryAttachment), 64, 0, 40)]
    [InlineData(19, typeof(GroupFormationOccupier), 8)]
    [InlineData(20, typeof(VertexPathRefComponent), 64, 40, 60)]
    [InlineData(21, typeof(BuildElement), 4)]
    [InlineData(22, typeof(CollisionEvent), 12)]
    [InlineData(23, typeof(InitElement), 4)]
    [InlineData(24, typeof(WarehouseEntity), 12, 8, 12)]
    [InlineData(25, typeof(ConstructionState), 8)]
    [InlineData(26, typeof(ConstructionTimer), 12, 0, 4)]
    [InlineData(27, typeof(CityTimer), 16)]
    [InlineData(28, typeof(TechnologyTreeEntity), 12)]
    [InlineData(29, typeof(RobotEntity), 8)]
    [InlineData(30, typeof(OccupyWorkEntity), 4, 0, 8)]
    [InlineData(31, typeof(EntityTimeData), 12)]
    [InlineData(32, typeof(EntityBlackboard), 64)]
    [InlineData(33, typeof(EntityNumberGains), 160)]
    [InlineData(34, typeof(AccessoryNumberModifer), 16)]
    [InlineData(35, typeof(HitModifer), 24)]
    [InlineData(36, typeof(HurtModifer), 24)]
    public void A_component_comes_back_from_a_text(int index, Type type, int bodyBytes, int from = 0, int to = 0)
    {
        var serializer = _serializers.GetSerializerByIndex(index);
        Assert.Equal(type, ComponentRegistry.TypeOf(serializer.Type.TypeIndex));
        var isBuffer = ComponentRegistry.IsBuffer(serializer.Type.TypeIndex);
        // Holds two components, because a buffer is written with two elements; a plain component
        // uses the first and passes an element count of 0.
        var component = Example(serializer);

        _writer.Spawn(1, 2, default, default);
        fixed (byte* data = component)
            _writer.Snap.Append(serializer, _instances, data, isBuffer ? 2 : 0);
        _reader.SpawnPersistent(_writer.Snap.Serialize());

        Assert.True(_reader.Snap.TryFind(index, out var snap));
        Assert.Equal(isBuffer ? bodyBytes * 2 : bodyBytes, snap.BodyBytes);
        var restored = new byte[component.Length];
        restored.AsSpan().Fill(OfKind);
        fixed (byte* data = restored)
            serializer.Read(data, snap, _entities);
        // The range counts bytes of the component in memory, not in the save, and a "to" of 0
        // means the length of the body. MainPlayerComponent is saved in 4 bytes as an instance id
        // but fills 8 as an Entity, hence its 8; of WarehouseEntity only bytes 8 to 11 come back.
        to = to != 0 ? to : bodyBytes;
        Assert.Equal(component[from..to], restored[from..to]);
        // Here the saved body is checked instead of the untouched rest: with 40 and 60 as the
        // range, bytes 16 to 39 and 60 to 63 must be zero, although Example filled them with other
        // values.
        if (type == typeof(VertexPathRefComponent))
        {
            var stored = new ReadOnlySpan<byte>(snap.Data, bodyBytes).ToArray();
            // The address of the path and what lies behind the last field are stray memory.
            Assert.All(stored[16..from].Concat(stored[to..]), value => Assert.Equal(0, value));
        }
        else
            Assert.All(restored[..from].Concat(restored[to..serializer.TypeSize]), value => Assert.Equal(OfKind, value));
    }

    [Fact]
    public void What_a_save_says_of_an_entity_joins_what_its_kind_says()
    {
        // The theory above covers indexes 0 to 36 except 3, which is left for EntityClassify,
        // whose values are joined and not just copied.
        Assert.Equal(37, _serializers.Count);
        Assert.Equal(-1, _serializers.GetSerializerIndex<ProductionEntity>());

        // A first value of -1 gives way to the kind's 600, while 30 and 0 replace 10 and 90, so a
        // saved 0 counts as a value and not as a gap.
        Assert.Equal(new EntityTimeData(600, 30, 0), Restore(new EntityTimeData(-1, 30, 0), new EntityTimeData(600, 10, 90)));
        // The low bits are united, 0x003 | 0xFF1 = 0xFF3, but the top digit is the save's alone: 2
        // replaces 1, where a plain union would give 3.
        Assert.Equal((Classify)0x20000FF3u, Restore<EntityClassify>(0x20000003u, 0x10000FF1u).Value);

        // The path lies elsewhere after a restart.
        var path = new VertexPathRefComponent { RefIndex = 3, Moved = 2.5f, Ref = new(default, 1, false, new NativePathVertex[2]) };
        var restored = Restore(path, default);
        Assert.Equal(3, restored.RefIndex);
        Assert.Equal(2.5f, restored.Moved);
        Assert.True(restored.Ref.IsNull);
        path.Ref.Dispose();
    }

    [Fact]
    public void Entities_are_stored_by_their_instance_ids()
    {
        // An entity without an instance id already fails in Append. An empty parent needs no id,
        // and once saved it clears the parent the kind had.
        var stranger = new EntityParent(new Entity(6, 1));
        Assert.Throws<InvalidOperationException>(() => Restore(stranger, default));
        Assert.Equal(default, Restore(new EntityParent(), stranger));

        // Spawn takes instance ids without looking them up, so the unknown 99 shows only when the
        // group is read.
        _writer.Spawn(1, 2, new EntitySerialized(Instance), new EntitySerialized(99));
        Assert.Equal(new(Known), Read(ComponentSerializerConstant.EntityParent));
        var gone = Assert.Throws<InvalidDataException>(() => Read(ComponentSerializerConstant.EntityGroup));
        Assert.Equal("Can't find entity by instance 99", gone.Message);

        // Contacts with those who have none are forgotten.
        var contacts = stackalloc CollisionEvent[] { new() { To = Known, Enter = 4 }, new() { To = new Entity(6, 1) }, new() };
        _writer.Spawn(1, 2, default, default);
        _writer.Snap.Append(_serializers.GetSerializerByIndex(22), _instances, contacts, 3);
        // A lone component throws for an unknown entity, but here the element is dropped: of three
        // contacts only the one with Known is left.
        Assert.Equal(1, _writer.Snap.Get(_writer.Snap.First()).ElementCount);
        Assert.Equal(12, _writer.Snap.Get(_writer.Snap.First()).BodyBytes);

        EntityParent Read(int serializer)
        {
            EntityParent read;
            Assert.True(_writer.Snap.TryFind(serializer, out var snap));
            _serializers.GetSerializerByIndex(serializer).Read(&read, snap, _entities);
            return read;
        }
    }

    [Fact]
    public void A_writer_asks_for_entities()
    {
        // The empty group and the buffer without elements aren't written, yet component 3 is, even
        // from default. The head takes 16 bytes and each of the four components 4 for its own head
        // and 4 for its body: 16 + 4 * 8 = 48.
        _writer.Spawn(7, 5, new EntitySerialized(3), default, default, new EntitySerialized(4));
        _writer.Write(new EntityLevel(9));
        _writer.WriteBuffer<BuildElement>(null, 0);
        Assert.Equal(48, _writer.Snap.Bytes);
        Assert.Equal(7, _writer.Snap.Id);
        Assert.Equal(5, _writer.Snap.InstanceId);
        Assert.Equal([0, 3, 2, 13], Types(_writer.Snap));

        // The list names the components to leave out, not those to keep.
        _reader.SpawnBySnap(_writer.Snap, [0, 3]);
        Assert.Equal([2, 13], Types(_reader.Snap));

        Assert.Equal("7' InstanceId Can't be zero", Refused(() => _writer.Spawn(7, 0, default, default)));
        Assert.Equal("Spawn Entity but id == -1", Refused(() => _writer.Spawn(-1, 5, default, default)));
        Assert.Equal("parent Error", Refused(() => _writer.Spawn(7, 5, new EntitySerialized(int.MinValue), default)));
        Assert.StartsWith("Can't Write data", Refused(() => _writer.Write(new ProductionEntity())));

        // 1024 bytes hold fourteen of 68, and the head.
        var written = 0;
        Assert.Throws<OutOfMemoryException>(() =>
        {
            while (written < 100)
            {
                _writer.Write(new EntityNumber());
                written++;
            }
        });
        // 16 + 14 * 68 = 968 bytes fit, and a fifteenth would need 1036. The snap counts 14 too,
        // so the failed write left no half component, and nothing is left of the four written
        // before the refused calls to Spawn.
        Assert.Equal(14, written);
        Assert.Equal(14, _writer.Snap.ComponentCount);

        static string Refused(Action action) => Assert.Throws<ArgumentException>(action).Message;
    }

    [Fact]
    public void Jobs_fill_a_stream_together()
    {
        JobSystem.WorkerCount = 4;
        var stream = new EntitySnapsStream(500, AllocatorKind.Persistent);
        try
        {
            // The job is a struct and is passed by value, yet its snaps are read through the
            // stream held here, so the copies must share one memory. Complete has to come before
            // that reading.
            JobSystem.ScheduleParallelFor(new AddSnaps { Stream = stream, Serializers = _serializers }, 500, 1).Complete();
            var copy = new EntitySnapsStream(stream, AllocatorKind.Persistent);
            // Jobs finish in any order, so the ids are sorted first; a lost or doubled snap would
            // break the run from 1 to 500. The level in each body equals the instance id in its
            // head, so the next check finds snaps that were mixed up.
            Assert.Equal(Enumerable.Range(1, 500), Enumerable.Range(0, 500).Select(i => copy[i].InstanceId).Order());
            Assert.All(Enumerable.Range(0, 500), i => Assert.Equal(copy[i].InstanceId, *(int*)copy[i].Get(copy[i].First()).Data));
            Assert.Equal("500 Out of 500", Assert.Throws<IndexOutOfRangeException>(() => copy[500].Id).Message);
            Assert.Throws<OutOfMemoryException>(() => copy.AddSnap(stream[0]));
            copy.Dispose();

            var small = new EntitySnapsStream(1, AllocatorKind.Persistent);
            Assert.Equal("1 < 500", Assert.Throws<ArgumentException>(() => small.CopyFrom(stream)).Message);
            _writer.Spawn(1, 2, default, default);
            _writer.Write(new EntityNumber());
            _writer.Write(new EntityNumber());
            // This snap takes 16 + 2 * 68 = 152 bytes, too many for a stream of one although its
            // single place is free. The failed add must not use up that place.
            Assert.Throws<OutOfMemoryException>(() => small.AddSnap(_writer.Snap));
            Assert.Equal(0, small.SnapCount);
            small.Dispose();
        }
        finally
        {
            stream.Dispose();
            // The setting is static and would outlast this test, so it is put to 0 even when an
            // assertion fails.
            JobSystem.WorkerCount = 0;
        }
    }

    [Theory]
    [InlineData("")]
    [InlineData("no text")]
    [InlineData("AAAA")]
    public void A_text_that_is_no_entity_is_refused(string text)
    {
        Assert.Throws<InvalidDataException>(() => _reader.SpawnPersistent(text));
        // After a refusal the reader must be an empty snap, just the head, and not a half-read
        // one.
        Assert.Equal(16, _reader.Snap.Bytes);
        Assert.Equal(0, _reader.Snap.ComponentCount);
    }

    /// <summary>Where an entity lies tells nothing after a restart, and may lead behind all of them.</summary>
    [Fact]
    public void A_text_names_others_by_their_instance_ids_only()
    {
        _writer.Spawn(1, 2, new EntitySerialized(Instance), default, default, new EntitySerialized((EntityAbbr)Known));
        var refused = Assert.Throws<InvalidDataException>(() => _reader.SpawnPersistent(_writer.Snap.Serialize()));
        Assert.Contains("EntityTarget names an entity without an instance id", refused.Message);
    }

    /// <summary>Texts that were cut, bent or forged are refused, or read to the end without a byte beside their place.</summary>
    [Fact]
    public void No_text_reaches_memory_that_is_not_its_own()
    {
        const int texts = 20_000;
        const int room = 1024;
        const byte guard = 0xAB;
        // With a fixed seed each run forges the same texts, so a failure can be repeated.
        var random = new Random(11);
        _writer.Spawn(1, 2, default, default);
        for (var i = 0; i < _serializers.Count; i++)
        {
            var serializer = _serializers.GetSerializerByIndex(i);
            fixed (byte* data = Example(serializer))
                _writer.Snap.Append(serializer, _instances, data, ComponentRegistry.IsBuffer(serializer.Type.TypeIndex) ? 1 : 0);
        }
        var whole = new ReadOnlySpan<byte>(_writer.Snap.Pointer, _writer.Snap.Bytes).ToArray();
        // 64 guard bytes lie behind the room DeSerialize is told of, and a write past it changes
        // them. The block below likewise holds 255 elements of 64 bytes and a guard.
        var block = new byte[room + 64];
        var component = new byte[64 * 255 + 64];
        var (refused, accepted) = (0, 0);
        fixed (byte* place = block, target = component)
        {
            var snap = new EntitySnap(place);
            for (var i = 0; i < texts; i++)
            {
                block.AsSpan(room).Fill(guard);
                // Only InvalidDataException counts as a refusal; any other exception fails the
                // test. The finally block runs before continue takes effect, so the guard is
                // checked for refused texts too.
                try { snap.DeSerialize(Convert.ToBase64String(Forge(random, whole)), room, _serializers); }
                catch (InvalidDataException)
                {
                    refused++;
                    continue;
                }
                finally { Assert.Equal(-1, block.AsSpan(room).IndexOfAnyExcept(guard)); }

                accepted++;
                for (var at = snap.First(); !at.IsNull; at = snap.Next(at))
                {
                    var serializer = _serializers.GetSerializerByIndex(snap.Get(at).Type);
                    // A plain component has an ElementCount of 0 but still fills one TypeSize,
                    // hence the Max. The guard is laid directly behind this size, so it moves with
                    // each component.
                    var size = serializer.TypeSize * Math.Max(snap.Get(at).ElementCount, 1);
                    component.AsSpan(0, size).Clear();
                    component.AsSpan(size, 64).Fill(guard);
                    // A forged instance id can be well formed and still name nobody, so an
                    // accepted text may fail here, but with this message only.
                    try { serializer.Read(target, snap.Get(at), _entities); }
                    catch (InvalidDataException exception) { Assert.StartsWith("Can't find entity", exception.Message); }
                    Assert.Equal(-1, component.AsSpan(size, 64).IndexOfAnyExcept(guard));
                }
            }
        }
        // More than 2000 of the 20000 texts must fall on each side, or one of the two paths would
        // hardly be tested.
        Assert.True(refused > texts / 10 && accepted > texts / 10, $"{refused} refused, {accepted} accepted");
    }

    private static byte[] Forge(Random random, byte[] whole)
    {
        // A copy, since whole serves all texts and is the source of the tails in case 4. One to
        // three changes are stacked on it, and it never becomes empty: case 3 keeps at least 4
        // bytes and case 4 adds at least one, so random.Next always has a byte to choose.
        var forged = whole.ToArray();
        for (var changes = random.Next(1, 4); changes > 0; changes--)
        {
            // The heads of components are where it hurts.
            var at = random.Next(forged.Length);
            switch (random.Next(5))
            {
                case 0: forged[at] ^= (byte)(1 << random.Next(8)); break;
                case 1: forged[at] = (byte)random.Next(256); break;
                case 2: forged[random.Next(Math.Min(8, forged.Length))] = (byte)random.Next(256); break;
                case 3 when forged.Length > 4: forged = forged[..random.Next(4, forged.Length)]; break;
                // Puts a random tail of whole behind the first bytes, which moves components off
                // their places and can make the result longer than the room.
                case 4: forged = [.. forged[..at], .. whole[random.Next(whole.Length)..]]; break;
            }
            // After about half of the changes the true length is written into the first four
            // bytes, so that a wrong length doesn't hide the damage behind it.
            if (random.Next(2) == 0 && forged.Length >= 4)
                BitConverter.TryWriteBytes(forged, forged.Length);
        }
        return forged;
    }

    /// <summary>Two components, every byte another; the entities in them are known.</summary>
    private static byte[] Example(ComponentSerializer serializer)
    {
        // The values run from 1 to 100 and begin again, so no byte is 0.
        var bytes = Enumerable.Range(0, serializer.TypeSize * 2).Select(i => (byte)(i % 100 + 1)).ToArray();
        var type = ComponentRegistry.TypeOf(serializer.Type.TypeIndex);
        fixed (byte* component = bytes)
        {
            // Entities must be in _instances, or Append would throw. Both contacts of a
            // CollisionEvent are set, since an unknown one would be dropped and leave one element
            // instead of two. The last branch goes by size; a component of that size that holds no
            // entity merely gets other example bytes.
            if (type == typeof(MainPlayerComponent) || type == typeof(OccupyWorkEntity))
                *(Entity*)component = Known;
            else if (type == typeof(CollisionEvent))
                ((CollisionEvent*)component)[0].To = ((CollisionEvent*)component)[1].To = Known;
            else if (serializer.SmallestBody == sizeof(EntityAbbr))
                *(EntityAbbr*)component = Known;
        }
        return bytes;
    }

    /// <summary>
    /// Spawn with an empty parent and group writes no component, so First is the one just appended.
    /// Read merges it into ofKind, which is this method's own copy.
    /// </summary>
    private T Restore<T>(T stored, T ofKind) where T : unmanaged
    {
        var serializer = _serializers.GetSerializerByIndex(_serializers.GetSerializerIndex<T>());
        _writer.Spawn(1, 2, default, default);
        _writer.Snap.Append(serializer, _instances, &stored, 0);
        serializer.Read(&ofKind, _writer.Snap.Get(_writer.Snap.First()), _entities);
        return ofKind;
    }

    /// <summary>
    /// Keeps the order in which the components lie in the snap, so the tests compare order as well
    /// as content.
    /// </summary>
    private static List<int> Types(EntitySnap snap)
    {
        var types = new List<int>();
        for (var at = snap.First(); !at.IsNull; at = snap.Next(at))
            types.Add(snap.Get(at).Type);
        return types;
    }

    private struct AddSnaps : IJobFor
    {
        public EntitySnapsStream Stream;
        public ComponentSerializerManager Serializers;

        public void Execute(int index)
        {
            var writer = new EntitySnapWriter(256, AllocatorKind.Temporary, Serializers);
            // Index 0 becomes instance id 1, because Spawn refuses 0.
            writer.Spawn(3, index + 1, default, default);
            writer.Write(new EntityLevel(index + 1));
            Stream.AddSnap(writer.Snap);
        }
    }
}
