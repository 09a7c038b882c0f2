/*
 * Reads JSON records into objects and checks both the values and the errors. Read parses the text
 * under the name basket.json and hands it to a RecordReader, while an ObjectReader builds game
 * objects with children. The test class is the resolver for both, so references to assets end in
 * its Find and FindGuid. The types declared here are the targets: Basket has fields for the kinds
 * of value under test, and the fruits add inheritance, shared objects and a constructor that
 * fails.
 */
using System.Text;
using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Tests.Shared;

namespace Engine.Tests.Content;

/// <summary>
/// Being abstract, a Fruit can't be made from the type of its field, so a record in Fruits must
/// give $type. The elements of Apples are of a concrete type and may leave it out.
/// </summary>
[Authored]
public abstract class Fruit
{
    public float Weight = 0.5f;
}

public class Apple : Fruit
{
    /// <summary>
    /// This default has to survive a record that doesn't name Kind.
    /// </summary>
    public string Kind = "Boskop";
}

public class Pear : Fruit
{
    public Fruit? Neighbour;
}

[Flags]
public enum Season { Spring = 1, Summer = 2 }

public class Durian : Fruit
{
    /// <summary>
    /// The error must carry this message together with the place, Fruits[0], and not the text of a
    /// wrapper that reflection can put around it.
    /// </summary>
    public Durian() => throw new InvalidOperationException("not in here");
}

/// <summary>
/// A struct is stored by value, so $ref can't share a Slot as it shares a fruit: a Slot listed in
/// its own Slots would have to contain a copy of itself.
/// </summary>
public struct Slot
{
    public ulong Mark;
    public List<Slot>? Slots;
}

public struct Amount
{
    public float Value;
    public string? Unit;

    /// <summary>
    /// Allows a bare number where an Amount belongs: 5 becomes Value 5 with Unit null.
    /// </summary>
    public static implicit operator Amount(float value) => new() { Value = value };
}

public class Basket : ScriptableAsset
{
    public Amount Juice;
    public Slot Slot;
    public List<Fruit> Fruits = [];
    public Apple[] Apples = [];
    public Season Season = Season.Summer;
    public float3 Place = new(1, 2, 3);
    public float4 Colour;
    public uint Layers;
    public int? Price;
    public Dictionary<string, int> Counts = [];
    public AssetReference<TextAsset> Label = new();
    public TextAsset? Note;
    public Basket? Inner;
}

public sealed class RecordReaderTests : IAssetResolver
{
    /// <summary>
    /// The one asset that the resolver hands out, so Assert.Same can tell that a field was filled
    /// from it.
    /// </summary>
    private static readonly TextAsset Text = new("hello"u8.ToArray());

    static RecordReaderTests() => ContentAssembly.Register(typeof(Basket).Assembly);

    [Theory]
    [InlineData("5", null)]
    [InlineData("{ \"Value\": 5, \"Unit\": \"l\" }", "l")]
    public void A_record_that_code_makes_of_a_value_may_be_written_as_that_value(string written, string? unit)
    {
        var juice = Read($$"""{ "$type": "Basket", "Juice": {{written}} }""").Juice;
        Assert.Equal(5, juice.Value);
        Assert.Equal(unit, juice.Unit);
    }

    [Fact]
    public void A_record_keeps_defaults_types_and_shared_objects()
    {
        var basket = Read("""
            {
              "$guid": "0123", "$type": "Basket",
              "Fruits": [
                { "$type": "Apple", "$key": "first", "Weight": 2 },
                { "$type": "Pear", "Neighbour": { "$ref": "first" } },
                { "$type": "Pear", "$key": "round", "Neighbour": { "$ref": "round" } }
              ],
              "Apples": [ { "$ref": "first" }, { "Kind": "Gala" } ],
              "Season": "Spring, Summer",
              "Colour": "#FF000080",
              "Layers": "UI, Hud",
              "Price": 3,
              "Slot": { "Mark": 18446744073709551615, "Slots": [ {} ] },
              "Counts": { "red": 1 },
              "Label": "labels", "Note": "note",
              "Inner": { "$type": "Basket", "Price": null, "Season": "" }
            }
            """);

        var apple = Assert.IsType<Apple>(basket.Fruits[0]);
        Assert.Equal("Boskop", apple.Kind);
        Assert.Equal(2f, apple.Weight);
        // A key leads to one shared object, from Fruits as well as from Apples, and not to equal
        // copies. The pear with the key round leads to itself, so it must be known by its key
        // before its own fields are complete.
        Assert.Same(apple, Assert.IsType<Pear>(basket.Fruits[1]).Neighbour);
        Assert.Same(basket.Fruits[2], ((Pear)basket.Fruits[2]).Neighbour);
        Assert.Same(apple, basket.Apples[0]);
        Assert.Equal("Gala", basket.Apples[1].Kind);
        Assert.Equal(Season.Spring | Season.Summer, basket.Season);
        // Place isn't in the record, so the value of its initializer stays.
        Assert.Equal(new float3(1, 2, 3), basket.Place);
        Assert.Equal(Colour.FromHex("#FF000080"), basket.Colour);
        Assert.Equal(Layers.Mask("UI", "Hud"), basket.Layers);
        Assert.Equal(3, basket.Price);
        // The largest ulong fits neither a long nor, exactly, a double, so reading it by way of
        // either would spoil it.
        Assert.Equal(ulong.MaxValue, basket.Slot.Mark);
        Assert.Single(basket.Slot.Slots!);
        Assert.Equal(1, basket.Counts["red"]);
        // Label keeps the GUID from FindGuid, while Note gets the asset itself from Find during
        // reading.
        Assert.Equal("guid of labels", basket.Label.Guid);
        Assert.Same(Text, basket.Note);
        Assert.Null(basket.Inner!.Price);
        Assert.Equal((Season)0, basket.Inner.Season);
    }

    [Theory]
    [InlineData("""{ "$type": "Basked" }""", "basket.json:1: $type: there is no type Basked")]
    [InlineData("""{ "$type": "Apple" }""", "basket.json:1: $type: Apple is no ScriptableAsset")]
    [InlineData("""{ "Price": 1 }""", "$type is missing")]
    [InlineData("{ \"$type\": \"Basket\",\n \"Prise\": 1 }", "basket.json:2: Prise: Basket has no field Prise")]
    [InlineData("{ \"$type\": \"Basket\",\n\n \"Fruits\": [ { \"$type\": \"Apple\" }, { \"Weight\": 1 } ] }",
        "basket.json:3: Fruits[1]: $type is missing")]
    [InlineData("""{ "$type": "Basket", "Apples": [ { "$type": "Pear" } ] }""", "Apples[0].$type: Pear is no Apple")]
    [InlineData("""{ "$type": "Basket", "Price": 1.5 }""", "Price: a number of type Int32 belongs here")]
    [InlineData("""{ "$type": "Basket", "Price": 99999999999 }""", "Price: a number of type Int32")]
    [InlineData("""{ "$type": "Basket", "Season": "Autumn" }""", "Season has no Autumn; there are Spring, Summer")]
    [InlineData("""{ "$type": "Basket", "Season": "7" }""", "Season has no 7")]
    [InlineData("""{ "$type": "Basket", "Place": [1, 2] }""", "3 numbers belong here, not 2")]
    [InlineData("""{ "$type": "Basket", "Colour": "#12" }""", "is no colour")]
    [InlineData("""{ "$type": "Basket", "Layers": "UI, Cellar" }""", "Layers: There is no layer 'Cellar'")]
    [InlineData("""{ "$type": "Basket", "Apples": [ { "$ref": "nobody" } ] }""", "no record with the key nobody")]
    [InlineData("""{ "$type": "Basket", "Price": 1, "Price": 2 }""", "Price stands here twice")]
    [InlineData("""{ "$type": "Basket", "Apples": [ { "Weight": 1e99 } ] }""", "Apples[0].Weight: a number of type Single")]
    [InlineData("""{ "$type": "Basket", "Slot": { "$key": "s", "Slots": [ { "$ref": "s" } ] } }""",
        "Slot.Slots[0].$ref: the value s would be a part of itself")]
    [InlineData("""{ "$type": "Basket", "Season": " 7" }""", "Season has no  7")]
    [InlineData("""{ "$type": "Basket", "Fruits": [ { "$type": "Durian" } ] }""", "basket.json:1: Fruits[0]: not in here")]
    [InlineData("{ \"$type\": \"Basket\",\n \"Label\": \"\\ud800\" }", "basket.json:2: this is no text in UTF-8")]
    [InlineData("""{ "$type": "Basket", "Price": 1""", "basket.json:1: this is no JSON")]
    [InlineData("{ \"$type\": \"Basket\",\n \"Price\": 1， \"Label\": \"\" }", "basket.json:2: this is no JSON: '，' is")]
    [InlineData("", "basket.json:1: this is no JSON")]
    public void Broken_records_name_the_file_the_line_and_the_field(string json, string problem) =>
        Assert.Contains(problem, Assert.Throws<ContentException>(() => Read(json)).Message);

    [Fact]
    public void A_file_may_be_long_but_its_records_cant_lead_to_each_other_without_end()
    {
        const int Many = 50_000, Endless = 2 * Many;
        var counts = string.Join(",", Enumerable.Range(0, Many).Select(number => $"\"{number}\": {number}"));
        Basket? basket = null;
        // The upper limit guards against work that grows faster than the file: a search for
        // duplicates that compared each of 50,000 keys with those before it would need about 1.25
        // billion comparisons.
        Assert.InRange(Work.Of(() => basket = Read($$"""{ "$type": "Basket", "Counts": { {{counts}} } }""")), 0, 4000);
        Assert.Equal(Many - 1, basket!.Counts[$"{Many - 1}"]);

        // Each pear refers to the next, and the last, 99999, back to 0, since 100,000 % 100,000 is
        // 0. Recursion along such a chain could overflow the stack, which ends the whole process,
        // so the reader must stop in time with a ContentException.
        var pears = string.Join(",", Enumerable.Range(0, Endless).Select(number =>
            $$"""{ "$type": "Pear", "$key": "{{number}}", "Neighbour": { "$ref": "{{(number + 1) % Endless}}" } }"""));
        var endless = Assert.Throws<ContentException>(() => Read($$"""{ "$type": "Basket", "Fruits": [ {{pears}} ] }"""));
        Assert.Contains("too many records lead to each other", endless.Message);
    }

    [Fact]
    public void A_template_leads_references_to_its_own_objects()
    {
        // The reference #bulb stands before the child that has this key, and the type of the field
        // decides what it yields: the object for Held, its Bulb component for Light.
        var template = new ObjectReader(this).ReadTemplate(AuthoredValue.Parse("""
            {
              "name": "lamp", "tag": "Light", "layer": "UI", "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": 2,
              "components": [ { "$type": "Holder", "Held": "#bulb", "Light": "#bulb" } ],
              "children": [
                { "name": "bulb", "$key": "bulb", "active": false, "components": [ { "$type": "Bulb", "Power": 60 } ] },
                { "name": "area", "rect": { "anchorMin": [0, 0], "anchorMax": [1, 1], "offsetMin": [8, 8], "offsetMax": [-8, -8] } }
              ]
            }
            """u8.ToArray(), "lamp.template"));

        Assert.Null(template.Scene);
        var lamp = Lifetime.Instantiate(template);
        var holder = lamp.GetComponent<Holder>()!;
        Assert.Equal("bulb", holder.Held!.Name);
        Assert.Equal(60f, holder.Light!.Power);
        // The copy must refer to its own bulb; a reference still leading into the template would
        // have the template's transform as parent.
        Assert.Same(lamp.Transform, holder.Held.Transform.Parent);
        Assert.False(holder.Held.IsActive);
        Assert.Equal("Light", lamp.Tag);
        Assert.Equal(Layers.Find("UI"), lamp.Layer);
        // The angle goes through a rotation and back, so it is compared with a tolerance.
        Assert.Equal(90, Mathematics.ToEuler(lamp.Transform.LocalRotation).Y, 1e-3f);
        // A child described with rect gets a RectTransform.
        Assert.Equal(new float2(8, 8), Assert.IsType<RectTransform>(lamp.Transform.GetChild(1)).OffsetMin);
        // Instantiate leaves the template alive beside its copy, so both have to be destroyed.
        Lifetime.DestroyNow(lamp);
        Lifetime.DestroyNow(template);
    }

    /// <summary>
    /// The prefix lets the assertion on Label see that the reference went through the resolver.
    /// </summary>
    string IAssetResolver.FindGuid(AuthoredValue reference) => "guid of " + reference.AsText();

    EngineObject? IAssetResolver.Find(AuthoredValue reference, Type type) => Text;

    private Basket Read(string json) =>
        (Basket)new RecordReader(this).ReadAsset(AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "basket.json"));
}

public class Bulb : Behaviour
{
    public float Power;
}

public class Holder : Behaviour
{
    public GameObject? Held;
    public Bulb? Light;
}
