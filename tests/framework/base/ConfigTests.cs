/*
 * Checks how authored descriptions turn into live objects. A node info lists component wrappers,
 * and the node built from it gets its components from them; an asset wraps such data so that it
 * can be copied or read from JSON. The rooms, lamps, doors and garden declared at the end supply
 * the types, and the test class hands itself to the reader as asset resolver. Further tests cover
 * keys, usage filters, class descriptions and plain JSON. ConfigAssetIds.Find is static, so the
 * test that sets it has to clear it again.
 */
using System.Text;
using Engine.Content;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;

namespace Framework.Tests.Base;

public class ConfigTests : IAssetResolver
{
    [Fact]
    public void A_node_is_built_from_its_description()
    {
        // Five entries lead to three components: the disabled lamp and the null are passed over,
        // and the others keep their order.
        var info = new RoomInfo
        {
            Id = 7,
            components = { new LampWrapper { Watt = 40 }, new LampWrapper { m_Enabled = false },
                null!, new RoomWrapper(), new DoorWrapper() },
        };
        var room = new Room(3, info);
        room.Initialize();

        var components = new List<IConfigurableComponent>();
        room.GetComponents(components);
        Assert.Equal([typeof(Lamp), typeof(Room), typeof(Door)], components.Select(component => component.GetType()));
        Assert.Equal(3, room.InstanceId);
        Assert.Equal(7, room.Key);
        Assert.Equal(40, room.GetComponent<Lamp>()!.data.Watt);
        Assert.Equal(1, room.GetComponent<Lamp>()!.Initializations);
        // The room made by RoomWrapper is a component like any other, so its Context is the outer
        // room that holds it.
        Assert.Same(room, room.GetComponent<Room>()!.Context);
        Assert.Equal(40, info.GetWrapper<LampWrapper>()!.Watt);

        var assets = new List<AssetReference>();
        info.CollectAssets(assets);
        // Two lamp wrappers are listed, but the disabled one adds nothing, so a single "bulb"
        // remains.
        Assert.Equal("bulb", Assert.Single(assets).Guid);
    }

    [Fact]
    public void A_copied_asset_has_a_description_of_its_own()
    {
        var asset = new RoomAsset { data = new() { Id = 7, components = { new DoorWrapper(), new LampWrapper { Watt = 40 } } } };
        asset.data.colours._list.Add(new() { weight = 3, data = "red" });
        var copy = Lifetime.Instantiate(asset);
        // The original is changed at three depths after the copy: inside a wrapper, in the
        // component list and in the weighted list. A copy that shared any of these objects would
        // show 60, an empty list or "blue".
        asset.data.GetWrapper<LampWrapper>()!.Watt = 60;
        asset.data.components.Clear();
        asset.data.colours[0] = "blue";
        Assert.Equal(7, copy.Data.Key);
        Assert.Equal(2, copy.data.components.Count);
        Assert.Equal(40, copy.data.GetWrapper<LampWrapper>()!.Watt);
        Assert.Equal(3, copy.data.colours.Get(0).weight);
        Assert.Equal("red", copy.data.colours[0]);
    }

    [Fact]
    public void Content_fills_lists_of_weights_and_of_values_that_name_their_type()
    {
        // The JSON gives its classes by short name in "$type", so the assembly that holds them is
        // registered before the reader runs.
        ContentAssembly.Register(typeof(GardenAsset).Assembly);
        var json = """
            {
              "$type": "GardenAsset",
              "data": {
                "Plants": [ { "weight": 3, "data": "rose" }, { "weight": 1, "data": "fern" } ],
                "Kinds": [ { "$type": "PlantKind", "Start": 0, "Index": 2 }, { "$type": "PlantKind", "Start": 4, "Index": 1 } ]
              }
            }
            """;
        var garden = ((GardenAsset)new RecordReader(this)
            .ReadAsset(AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "garden.json"))).data;
        Assert.Equal(3, garden.Plants.Get(0).weight);
        Assert.Equal("rose", garden.Plants[0]);
        Assert.Equal(1, garden.Plants.Get(1).weight);
        Assert.Equal("fern", garden.Plants[1]);
        // Each segment sets one bit out of its four: Start 0 with Index 2 gives 0x4, Start 4 with
        // Index 1 gives 0x20, together 0x24. Bits 8 to 31 belong to no segment and stay set, hence
        // 0xFFFFFF24.
        Assert.Equal(0xFFFFFF24, ClassifyHelper.GetClassify(garden.Kinds).Value);
    }

    [Theory]
    [InlineData(typeof(LampWrapper), "ComponentForApp ComponentForScene")]
    [InlineData(typeof(DoorWrapper), "ComponentForCombat")]
    [InlineData(typeof(RoomWrapper), "")]
    public void A_wrapper_is_offered_where_it_fits(Type wrapper, string expected)
    {
        // The expected text follows the order of this array, so a filter moved here changes the
        // lamp's expectation too. Door's Map usage passes ComponentForCombat alone, and
        // RoomWrapper, which has no attribute, passes none.
        ConfigurableComponentUsageFilter[] filters =
            [new ComponentForApp(), new ComponentForScene(), new ComponentForLevel(), new ComponentForCombat(), new ComponentForWorld()];
        Assert.Equal(expected, string.Join(" ", filters.Where(filter => filter.Pass(wrapper)).Select(filter => filter.GetType().Name)));
    }

    [Fact]
    public void A_number_that_is_set_goes_before_the_authored_one()
    {
        var record = new SerializedIdentityData { Id = 7 };
        Assert.Equal(7, record.Key);
        record.SetKey(12);
        Assert.Equal(12, record.Key);
        // Zero counts as not set, so the authored Id of 7 shows through again.
        record.SetKey(0);
        Assert.Equal(7, record.Key);
    }

    [Fact]
    public void A_reference_asks_for_its_number_until_it_gets_one()
    {
        var (asked, known) = (0, false);
        // Counts the lookups. The first answer, 0, is not kept, so the second GetKey asks again
        // and gets 42; the third is served from the reference, which leaves the count at 2.
        ConfigAssetIds.Find = _ =>
        {
            asked++;
            return known ? 42 : 0;
        };
        try
        {
            var reference = new ConfigAssetReference<RoomAsset>("0123456789abcdef0123456789abcdef");
            Assert.Equal(0, reference.GetKey());
            known = true;
            Assert.Equal(42, reference.GetKey());
            Assert.Equal(42, reference.GetKey());
            Assert.Equal(2, asked);
            // A reference without a guid answers 0 and never calls Find.
            Assert.Equal(0, new ConfigAssetReference<RoomAsset>().GetKey());
            Assert.Equal(2, asked);
        }
        finally
        {
            ConfigAssetIds.Find = null;
        }
    }

    [Fact]
    public void A_class_is_described_for_authors()
    {
        Assert.Equal("House/Lamp\nGives light\nType:Lamp",
            new ClassDescriptionAttribute("House", "Lamp", "Gives light").GetDescription(typeof(Lamp)));
        // An empty description drops its whole line instead of leaving a blank one.
        Assert.Equal("House/Lamp\nType:Lamp", new ClassDescriptionAttribute("House", "Lamp", "").GetDescription(typeof(Lamp)));
        Assert.Null(new PolySerializedAttribute("Lamps").Filter);
        Assert.IsType<ComponentForApp>(new PolySerializedAttribute(typeof(ComponentForApp), "Lamps").Filter);
        // Listing types instead of a filter type yields a PolyTypesFilter, which also matches
        // types inherited from those listed.
        var types = Assert.IsType<PolyTypesFilter>(new PolySerializedAttribute("Lamps", typeof(Lamp), typeof(Door)).Filter);
        Assert.Equal(TypeMatchType.AnyInherited, types.Match);
        Assert.Equal(2, types.Types.Length);
    }

    [Fact]
    public void A_text_becomes_an_object()
    {
        Assert.Equal(7, SerializeHelper.FromJson<RoomInfo>("""{"Id":7}""")!.Id);
        Assert.Null(SerializeHelper.FromJson<RoomInfo>("null"));
    }

    /// <summary>
    /// Takes the reference's own text as the guid; the other resolver method finds no object for
    /// any reference.
    /// </summary>
    string IAssetResolver.FindGuid(AuthoredValue reference) => reference.AsText();

    EngineObject? IAssetResolver.Find(AuthoredValue reference, Type type) => null;

    public sealed class GardenAsset : ConfigAsset<GardenData>;

    public sealed class GardenData : IdentityData
    {
        public WeightedList<string> Plants = new();
        public PolySerializedList<IClassifySegment> Kinds = [];
    }

    public struct PlantKind : IClassifySegment
    {
        public int Start;
        public int Index;

        public readonly int BitStart => Start;
        /// <summary>
        /// A fixed width of four keeps segments apart as long as their Start values differ by at
        /// least 4, as 0 and 4 do above.
        /// </summary>
        public readonly int BitCount => 4;
        public readonly int BitIndex => Index;
    }

    private sealed class RoomInfo : ConfigurableNodeInfo
    {
        public readonly ConfigurableComponentList components = [];
        public readonly WeightedList<string> colours = new();

        /// <summary>
        /// Returns the very list held in the field, so what a test adds to or clears from
        /// components is what the node sees.
        /// </summary>
        public override IList<IConfigurableComponentWrapper> Components => components;
    }

    private sealed class RoomAsset : ConfigAsset<RoomInfo>;

    private sealed class Room(int uid, RoomInfo info) : ConfigurableNode<RoomInfo>(uid, info);

    private sealed class RoomWrapper : ConfigurableComponentWrapper
    {
        /// <summary>
        /// Room needs constructor arguments, so this wrapper builds it by hand from an empty info.
        /// </summary>
        public override IConfigurableComponent Create() => new Room(0, new());
    }

    private sealed class Lamp : ConfigurableComponent<LampWrapper>, IInitializable
    {
        public int Initializations { get; private set; }

        public void Initialize() => Initializations++;
    }

    [ConfigurableComponent("House", "Lamp", ConfigurableComponentUsage.App | ConfigurableComponentUsage.Scene, "")]
    private sealed class LampWrapper : ConfigurableComponentWrapper<Lamp>, IAssetCollector
    {
        public int Watt;

        public void CollectAssets(List<AssetReference> assets)
        {
            // The check is made here because a wrapper stays in the list when it is disabled.
            if (Enabled)
                assets.Add(new("bulb"));
        }
    }

    private sealed class Door : ConfigurableComponent;

    [ConfigurableComponent("House", "Door", ConfigurableComponentUsage.Map, "")]
    private sealed class DoorWrapper : ConfigurableComponentWrapper<Door>;
}
