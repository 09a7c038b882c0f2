using System.Runtime.InteropServices;
using System.Security.Cryptography;
using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Objects;
using Framework.Rendering;

namespace Game.Places;

/// <summary>
/// The assets for places: scenes with their light, their first view, their painted ground and their scenery. Ground and scenery are
/// created when the content is packed.
/// </summary>
public sealed class PlaceKind : AuthoredAssetKind
{
    public override string Extension => ".place";
    public override Type AssetType => typeof(SceneRoots);

    /// <summary>The version of the packed format. It must be raised when grounds are painted or stored in another way.</summary>
    private const int Format = 22;

    public override string GetRecipe(byte[] source, string file, IAssetResolver assets)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(Palette.Shared.Texture.Pixels);
        if (new PlaceReader(assets).ReadPlace(AuthoredValue.Parse(source, file)).Scenery is { } scenery)
        {
            var known = new HashSet<Mesh>();
            foreach (var part in JoinedScenery.FindParts(scenery))
            {
                var piece = JoinedScenery.PieceOf(part, scenery);
                hash.AppendData(MemoryMarshal.AsBytes<(float4x4, float, float4)>([(piece.Place, piece.Glow, piece.Tint)]));
                for (var mesh = piece.Mesh; mesh != null && known.Add(mesh); mesh = mesh.Simpler)
                {
                    hash.AppendData(MemoryMarshal.AsBytes(mesh.Positions));
                    hash.AppendData(MemoryMarshal.AsBytes(mesh.Uv));
                    hash.AppendData(MemoryMarshal.AsBytes(mesh.Uv2));
                }
            }
        }
        return $"{Format} {Convert.ToHexString(hash.GetHashAndReset())}";
    }

    public override byte[] Pack(byte[] source, string file, IAssetResolver assets)
    {
        var record = new PlaceReader(assets).ReadPlace(AuthoredValue.Parse(source, file));
        return Packed.Compress(writer =>
        {
            writer.Write(source.Length);
            writer.Write(source);
            new PaintedPlace(record).Write(writer);
        });
    }

    public override object Prepare(byte[] packed, string file)
    {
        using var reader = Packed.Decompress(packed);
        var source = reader.ReadBytes(reader.ReadInt32());
        return (AuthoredValue.Parse(source, file), PaintedPlace.Read(reader));
    }

    public override EngineObject Create(object prepared, IAssetResolver assets)
    {
        var (root, painted) = ((AuthoredValue, PaintedPlace))prepared;
        var record = new PlaceReader(assets).ReadPlace(root, withObjects: true);
        var holder = record.Objects!;
        record.Light.Shine(holder, record.View);
        record.View.MakeCamera(holder);
        painted.Show(new("Ground", holder));
        return new SceneRoots(holder);
    }

    public override void Destroy(EngineObject asset)
    {
        var made = new List<PaintedMeshes>();
        ((SceneRoots)asset).Holder.GetComponentsInChildren(made, includeInactive: true);
        made.ForEach(one => one.Free());
        base.Destroy(asset);
    }
}

/// <summary>The content of a place's authored file.</summary>
public sealed class PlaceRecord
{
    public PlaceLight Light = new();
    public PlaceView View = new();
    public GroundPart[] Ground = [];

    /// <summary>The template with the static scenery.</summary>
    public GameObject? Scenery;

    /// <summary>The names of things in the scenery that are kept once and drawn at all their places, such as the trees of a wood.</summary>
    public string[] Instanced = [];

    /// <summary>All other objects, as in a scene.</summary>
    public GameObject? Objects;
}

internal sealed class PlaceReader(IAssetResolver assets) : ObjectReader(assets)
{
    /// <summary>Reads a place. The objects are only needed when it is shown, and the scenery only when it is packed.</summary>
    public PlaceRecord ReadPlace(AuthoredValue root, bool withObjects = false)
    {
        var record = new PlaceRecord();
        FindKeys(root);
        foreach (var item in root.AsRecord().Items)
        {
            switch (item.Name)
            {
                case "light":
                    record.Light = Read<PlaceLight>(item);
                    break;
                case "view":
                    record.View = Read<PlaceView>(item);
                    break;
                case "ground":
                    record.Ground = Read<GroundPart[]>(item);
                    break;
                case "scenery":
                    record.Scenery = withObjects ? null : Read<GameObject>(item);
                    break;
                case "instanced":
                    record.Instanced = Read<string[]>(item);
                    break;
                case "objects":
                    record.Objects = withObjects ? ReadObjects(item) : null;
                    break;
                case var name when IsHeader(name):
                    break;
                default:
                    throw item.Error($"a place has no {item.Name}");
            }
        }
        record.Objects ??= GameObject.CreateTemplate();
        return record;
    }

    private T Read<T>(AuthoredValue value) => (T)Read(typeof(T), value)!;
}
