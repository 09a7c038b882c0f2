using System.Globalization;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Content;
using Engine.Drawing;
using Engine.Entities;
using Engine.Jobs;
using Engine.Machine;
using Engine.Maths;
using Engine.Memory;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The settings of the flutter system. Simulations don't have it.</summary>
[RunsBehind(typeof(DamageSystemWrapper))]
public class FlutterSystemWrapper
    : CombatSystemWrapper<FlutterSystem>, ICombatRuntimeTypeFilter, ISingletonArchetypeBuilder, IAssetCollector
{
    public HudTextAssetReference Asset = new();

    /// <summary>The classes of hits that are shown.</summary>
    public HitClassifyFilter Filter = (HitClassifyFilter)(-1);

    /// <summary>The statuses whose hits are not shown.</summary>
    public HitStatus IgnoreStatus;
    public FlutterStyle DefaultStyle = new();

    /// <summary>The height below the upper edge of the screen that no number reaches, in pixels on a screen that is 1080 high.</summary>
    public float UpperMargin;

    /// <summary>The styles for certain hits, of which the first match counts.</summary>
    public HitStyle[] Styles = [];

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;

    public void BuildArchetype(List<ComponentType> types) => types.Attach<FlutterEventBuffer>();

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Asset);
}

/// <summary>Lets a number float up for each hit. All numbers are drawn in one draw call.</summary>
public unsafe class FlutterSystem : CombatSystem<FlutterSystemWrapper>, IRenderUpdate
{
    private const int Capacity = 256, Most = 1023;

    /// <summary>The number of hits that a worker takes at a time.</summary>
    private const int Run = 8;

    /// <summary>The seconds for which the hits on a unit are summed up, once a number has been shown there.</summary>
    private const float SumTime = 0.5f;

    private static readonly int Texts = ShaderProperty.Id("INS_TEXTS");
    private static readonly int Xs = ShaderProperty.Id("INS_XS");
    private static readonly int Origins = ShaderProperty.Id("INS_O_S");
    private static readonly int Times = ShaderProperty.Id("INS_font_anima_birth_duration");
    private static readonly int Colours = ShaderProperty.Id("INS_COLOR");
    private static readonly int Now = ShaderProperty.Id("_Now");
    private static readonly int Layer = Layers.Find("Hud");

    private readonly PropertyBlock propertyBlock = new();

    // The data of all texts. Each text has the same index in all lists, and the oldest comes first.
    private readonly List<float4x4> _transforms = new(Capacity), _text_array = new(Capacity), _text_xpos_array = new(Capacity);
    private readonly List<float4> _origin_scale_array = new(Capacity), _font_anima_birth_duration_array = new(Capacity);
    private readonly List<float4> _colors = new(Capacity);
    private readonly NumberPlaces _places = new();
    private readonly char[] _characters = new char[HudTextFonts.Letters];

    // What has hit each unit since its last number, by the class of the hits.
    private readonly Dictionary<(int Target, HitClassify Classify), HitSum> _sums = new(Capacity);
    private XorShift _random;
    private FlutterStyleInstance _defaultStyle = null!;
    private FlutterStyleInstance[] _styles = [];
    private bool _dirty = true;

    /// <summary>The fonts; null if they aren't loaded, and then nothing is shown.</summary>
    public HudTextFonts? Font { get; private set; }
    public FlutterEventBuffer Events { get; private set; }

    /// <summary>The number of visible texts.</summary>
    public int Count => _transforms.Count;

    private static Camera? Viewer => CameraManager.Instance?.Camera ?? Camera.Main;

    /// <summary>Adds a number. It makes way for others that float there already.</summary>
    /// <param name="position">The start position, to which the style's offset is added.</param>
    /// <param name="result">The result of the hit to show.</param>
    /// <param name="camp">The camp of the entity that was hit.</param>
    public void AddBloody(float3 position, HitResult result, EntityCamp camp)
    {
        if (Font == null || !HitClassifyHelper.IsClassify(result.Classify, data.Filter) || (result.Status & data.IgnoreStatus) != 0)
            return;
        if (Count >= Most)
        {
            Log.Warn("Max Support 1023 Hud text");
            return;
        }
        var chosen = FindStyle(result, camp);
        var style = chosen.Style;
        var scale = new float2(Draw(style.ScaleMin.X, style.ScaleMax.X), Draw(style.ScaleMin.Y, style.ScaleMax.Y));
        position += new float3(Draw(style.OffsetMin.X, style.OffsetMax.X), Draw(style.OffsetMin.Y, style.OffsetMax.Y), 0);
        var text = Compose(_characters, (int)Math.Clamp(result.Value, 0, int.MaxValue / 2), style.Format);
        if (text.IsEmpty)
            return;
        float4x4 letters = default, xs = default;
        var (x, height) = (0f, 0f);
        for (var i = 0; i < text.Length; i++)
        {
            if (Font.GetCharacter(chosen.FontIndex, text[i]) is not { } letter)
            {
                Log.Error("HudText Asset doesn't have char {0}", text[i]);
                return;
            }
            At(ref letters, i) = text[i];
            At(ref xs, i) = x;
            x += scale.X * (style.FontGap + letter.Rect.Z);
            height = MathF.Max(height, scale.Y * letter.Rect.W);
        }
        if (Viewer is { } camera)
            position = _places.Take(camera, position, new(x, height), World.fTime, data.UpperMargin);
        _transforms.Add(float4x4.Transformation(position, Quaternion.Identity, float3.One));
        _text_array.Add(letters);
        _text_xpos_array.Add(xs);
        _origin_scale_array.Add(new(x * -0.5f, height * -0.5f, scale.X, scale.Y));
        _font_anima_birth_duration_array.Add(
            new(chosen.FontIndex, chosen.AnimationIndex, World.fTime, chosen.AnimationDuration));
        _colors.Add(style.Color);
        _dirty = true;
    }

    public void RenderUpdate()
    {
        if (Count == 0 || Font is not { sharedMesh: { } mesh, material: { } material })
            return;
        if (_dirty)
        {
            propertyBlock.Clear();
            propertyBlock.SetMatrices(Texts, CollectionsMarshal.AsSpan(_text_array));
            propertyBlock.SetMatrices(Xs, CollectionsMarshal.AsSpan(_text_xpos_array));
            propertyBlock.SetVectors(Origins, CollectionsMarshal.AsSpan(_origin_scale_array));
            propertyBlock.SetVectors(Times, CollectionsMarshal.AsSpan(_font_anima_birth_duration_array));
            propertyBlock.SetVectors(Colours, CollectionsMarshal.AsSpan(_colors));
            _dirty = false;
        }
        material.SetFloat(Now, World.fTime);
        DrawRequests.DrawInstanced(
            mesh, 0, material, CollectionsMarshal.AsSpan(_transforms), propertyBlock, ShadowCasting.Off, receivesShadows: false,
            Layer, Viewer);
    }

    /// <summary>Inserts the number into the format. Text that is too long is cut, and 0 has no digits.</summary>
    internal static ReadOnlySpan<char> Compose(Span<char> room, int value, string format)
    {
        Span<char> digits = stackalloc char[HudTextFonts.Letters];
        var count = 0;
        if (value > 0)
            value.TryFormat(digits, out count, default, CultureInfo.InvariantCulture);
        digits = digits[..count];
        if (format.Length == 0)
            format = "{0}";
        var length = 0;
        var isInside = false;
        foreach (var letter in format)
        {
            if (letter == '{' && !isInside)
                isInside = true;
            else if (letter == '}' && isInside)
                isInside = false;
            else if (!isInside)
                Add(room, ref length, letter);
            else if (letter == '0')
            {
                foreach (var digit in digits)
                    Add(room, ref length, digit);
            }
        }
        return room[..length];

        static void Add(Span<char> room, ref int length, char letter)
        {
            if (length < room.Length)
                room[length++] = letter;
        }
    }

    protected override void OnCreate()
    {
        _random = new((uint)(long)(GameTime.Clock.Seconds * 235423));
        Events = new(data.Filter);
        State.SetSingleton(Events);
        Font = ConfigsManager.Instance.Read<HudTextFonts>(data.Asset.GetAssetIdentity());
        if (Font == null)
        {
            Log.Error("The letters of the numbers above units aren't loaded: {0}", data.Asset.Guid);
            return;
        }
        _defaultStyle = CreateStyle(data.DefaultStyle);
        _styles = [.. data.Styles.Select(style => CreateStyle(style.Style))];
    }

    protected override void OnUpdate()
    {
        var buffer = World.Values->Hits;
        if (!buffer.GetHits(Time.Frame).IsNull)
        {
            State.Dependency.Complete();
            var hits = buffer.GetHits(Time.Frame);
            State.Dispatch(new FetchHitEvents(hits, Events, Accessor), hits.Count, Run).Complete();
        }
        Expire();
        ShowSums();
        while (Events.Fetch(out var next))
        {
            if (!IsSummedUp(next))
                AddBloody(next.Position, next.Value, next.Camp);
        }
    }

    protected override void OnDestroy() => Events.Dispose();

    /// <summary>The entry of a letter in a matrix, counted row by row.</summary>
    private static ref float At(ref float4x4 matrix, int i) =>
        ref Unsafe.Add(ref Unsafe.As<float4x4, float>(ref matrix), i % 4 * 4 + i / 4);

    private FlutterStyleInstance CreateStyle(FlutterStyle style) => new(style, Font!);

    private float Draw(float from, float to) => Mathematics.Lerp(from, to, _random.NextFloat());

    private FlutterStyleInstance FindStyle(HitResult result, EntityCamp camp)
    {
        for (var i = 0; i < _styles.Length; i++)
        {
            if (data.Styles[i].Pass(result.Classify, result.Status, camp))
                return _styles[i];
        }
        return _defaultStyle;
    }

    /// <summary>Whether the hit is shown later, together with others. Critical and deadly ones never are.</summary>
    private bool IsSummedUp(in FlutterEvent hit)
    {
        if (hit.Target == 0 || (hit.Value.Status & (HitStatus.Critical | HitStatus.Killed)) != 0)
            return false;
        ref var sum = ref CollectionsMarshal.GetValueRefOrAddDefault(_sums, (hit.Target, hit.Value.Classify), out var isKnown);
        var value = isKnown ? sum.Hit.Value.Value + hit.Value.Value : 0;
        if (!isKnown)
            sum.Since = World.fTime;
        sum.Hit = hit;
        sum.Hit.Value.Value = value;
        return isKnown;
    }

    private void ShowSums()
    {
        foreach (var key in _sums.Keys)
        {
            ref var sum = ref CollectionsMarshal.GetValueRefOrNullRef(_sums, key);
            if (World.fTime - sum.Since < SumTime)
                continue;
            if (sum.Hit.Value.Value <= 0)
            {
                _sums.Remove(key);
                continue;
            }
            AddBloody(sum.Hit.Position, sum.Hit.Value, sum.Hit.Camp);
            sum.Hit.Value.Value = 0;
            sum.Since = World.fTime;
        }
    }

    /// <summary>Removes the texts whose time has ended.</summary>
    private void Expire()
    {
        var now = World.fTime;
        var over = 0;
        while (over < Count && now - _font_anima_birth_duration_array[over].Z >= _font_anima_birth_duration_array[over].W)
            over++;
        if (over == 0)
            return;
        foreach (var list in (ReadOnlySpan<List<float4x4>>)[_transforms, _text_array, _text_xpos_array])
            list.RemoveRange(0, over);
        foreach (var list in (ReadOnlySpan<List<float4>>)[_origin_scale_array, _font_anima_birth_duration_array, _colors])
            list.RemoveRange(0, over);
        _dirty = true;
    }

    private readonly struct FetchHitEvents(UnmanagedBuffer<Hit> hits, FlutterEventBuffer events, EntityAccessor accessor) : IJobFor
    {
        public void Execute(int index)
        {
            var hit = hits[index];
            if (hit->To == null || hit->Result.HasOptions(HitOptions.NoText))
                return;
            var place = accessor.GetTranslation(hit->To, safety: true);
            if (place == null)
                return;
            var head = place->Value + accessor.GetDummyOffset(hit->To, ActorStaticDummyType.Head);
            events.Enqueue(head, hit->Result, hit->To->Classify.Camp, hit->To->Instance);
        }
    }

    /// <summary>The last hit on a unit, with the amount of all that haven't been shown.</summary>
    private struct HitSum
    {
        public float Since;
        public FlutterEvent Hit;
    }
}
