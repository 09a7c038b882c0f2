using Engine.Drawing;
using Engine.Objects;
using Framework.Base;

namespace Framework.Ui;

/// <summary>Draws many small effects into one texture, each into cells of its own. Sprites show them from there.</summary>
public class UiFXSheet
{
    public enum PlayResult
    {
        Faild = -1,
        Success,
        Played,
        OffCapacity,
    }

    /// <summary>The largest width and height of an effect, and the size of a cell.</summary>
    private const float LargestPixels = 512, CellPixels = 16;

    private readonly GameObject _sheet, _mount;
    private readonly Camera m_Camera;
    private readonly List<MapObjectContainer> lstMapobj = [];
    private RenderTexture? m_Texture;
    private Elements sheet = null!;

    /// <summary>The lower left corner, seen from the middle.</summary>
    private float2 _Origin;

    private UiFXSheet(float unitPixels, Transform root, Transform recycled)
    {
        UnitPixels = unitPixels;
        MountRecyled = recycled;
        _sheet = new GameObject("fxSheet", root.GameObject);
        _mount = new GameObject("fxMount", _sheet);
        _mount.Transform.LocalPosition = new(0, 0, 10);
        m_Camera = _sheet.AddComponent<Camera>();
        m_Camera.IsOrthographic = true;
        m_Camera.NearPlane = 0.3f;
        m_Camera.FarPlane = 20;
        m_Camera.Enabled = false;
        m_Camera.Light = ModelCamera.Light;
        m_Camera.ClearColour = default;
    }

    /// <summary>What hangs here is drawn into the sheet.</summary>
    public Transform Mount => _mount.Transform;

    /// <summary>Where effects hang that were removed.</summary>
    public Transform MountRecyled { get; }

    /// <summary>The pixels to a unit of the world.</summary>
    public float UnitPixels { get; }

    public uint PixelWidth { get; private set; }
    public uint PixelHeight { get; private set; }
    public bool Enabled { get; private set; }

    public static UiFXSheet Create(float unitPixels, uint pixelWidth, uint pixelHeight, Transform root, Transform recycled)
    {
        var made = new UiFXSheet(unitPixels, root, recycled);
        made.ResetSize(pixelWidth, pixelHeight);
        return made;
    }

    /// <summary>Changes the size, and places all effects anew.</summary>
    public void ResetSize(uint width, uint height)
    {
        if (width == PixelWidth && height == PixelHeight)
            return;
        var placed = ListPool<UiFX>.Get();
        for (var i = lstMapobj.Count - 1; i >= 0; i--)
            placed.Add(TakeOff(i));
        PixelWidth = width;
        PixelHeight = height;
        var size = new float2(width, height) / UnitPixels;
        _Origin = -size / 2;
        m_Camera.OrthographicSize = size.Y / 2;
        sheet = new(size, CellPixels / UnitPixels);
        ClearTexture();
        foreach (var effect in placed)
            PlayEffect(effect);
        ListPool<UiFX>.Recycle(placed);
        if (Enabled)
            RequestTexture();
    }

    /// <summary>Whether an effect belongs here: one for a texture that is small enough, and says so.</summary>
    public bool Suitable(UiFX effect)
    {
        var pixels = effect.UnitSize * UnitPixels;
        return effect.Type == UiFXType.RenderTexture && pixels is { X: > 0 and <= LargestPixels, Y: > 0 and <= LargestPixels };
    }

    public PlayResult PlayEffect(UiFX? effect)
    {
        if (effect == null)
            return PlayResult.Faild;
        if (lstMapobj.Exists(placed => placed.MapObject == effect))
            return PlayResult.Played;
        var cells = effect.UnitSize / sheet.UnitSize;
        var (width, height) = ((uint)MathF.Ceiling(cells.X), (uint)MathF.Ceiling(cells.Y));
        if (!sheet.FindSpace(width, height, out var x, out var y))
            return PlayResult.OffCapacity;
        AddFx(effect, x, y, width, height);
        return PlayResult.Success;
    }

    public void AddFx(UiFX effect, uint x, uint y, uint width, uint height)
    {
        sheet.SetAreaUseful(x, y, width, height, false);
        lstMapobj.Add(new(x, y, width, height, effect));
        effect.SetMount(Mount);
        var middle = new float2(x + width / 2f, y + height / 2f) * sheet.UnitSize + _Origin;
        effect.Position = Mount.ToWorld(new((effect.Pivot - new float2(0.5f)) * effect.UnitSize + middle, 0));
        UpdateCamera();
    }

    /// <summary>Returns whether the effect was here.</summary>
    public bool RemoveFx(UiFX effect)
    {
        var index = lstMapobj.FindIndex(placed => placed.MapObject == effect);
        if (index < 0)
            return false;
        RemoveByIndex(index);
        return true;
    }

    public void RemoveByIndex(int index) => TakeOff(index).SetMount(MountRecyled);

    /// <summary>Removes all effects, the last one first.</summary>
    public void ClearObjects(List<UiFX>? removed = null)
    {
        for (var i = lstMapobj.Count - 1; i >= 0; i--)
        {
            removed?.Add(lstMapobj[i].MapObject);
            RemoveByIndex(i);
        }
    }

    public UiFXSprite? GetSprite(UiFX effect)
    {
        if (lstMapobj.Find(placed => placed.MapObject == effect) is { } found)
            return found.GetSprite(this);
        Log.Error("Cannot find UiFx MapObject");
        return null;
    }

    public void RequestTexture()
    {
        ClearTexture();
        var size = (int)PixelWidth;
        m_Texture = m_Camera.Target = RenderTexture.TakeTemporary(new(size, size, DepthBits: 16));
        UpdateCamera();
    }

    public void ClearTexture()
    {
        // The sprites show this texture.
        foreach (var placed in lstMapobj)
            placed.Destroy();
        m_Camera.Target = null;
        if (m_Texture != null)
            RenderTexture.ReturnTemporary(m_Texture);
        m_Texture = null;
        UpdateCamera();
    }

    public void SetEnable()
    {
        Enabled = true;
        RequestTexture();
    }

    public void SetDisable()
    {
        Enabled = false;
        ClearTexture();
    }

    public void Reset() => ClearObjects();

    public void Destroy()
    {
        Reset();
        ClearTexture();
        Lifetime.Destroy(_sheet);
    }

    /// <summary>Makes a sprite of the area that an effect takes.</summary>
    internal UiFXSprite? CreateSprite(UiFX effect)
    {
        if (m_Texture == null)
            return null;
        var place = Mount.ToLocal(effect.Position);
        var corner = new float2(place.X, place.Y) - effect.Pivot * effect.UnitSize - _Origin;
        var size = effect.UnitSize * UnitPixels;
        return new(m_Texture, new(corner.X * UnitPixels, corner.Y * UnitPixels, size.X, size.Y));
    }

    /// <summary>Frees the cells of an effect, which stays where it hangs.</summary>
    private UiFX TakeOff(int index)
    {
        var placed = lstMapobj[index];
        lstMapobj.RemoveAt(index);
        sheet.SetAreaUseful(placed.PosX, placed.PosY, placed.CountX, placed.CountY, true);
        placed.Destroy();
        UpdateCamera();
        return placed.MapObject;
    }

    /// <summary>Draws only while there is something to see.</summary>
    private void UpdateCamera() => m_Camera.Enabled = m_Texture != null && lstMapobj.Count > 0;

    /// <summary>The cells of a sheet, with those that are free.</summary>
    public class Elements
    {
        public const uint Nowhere = uint.MaxValue;

        private const byte True = 1, False = 0;

        private readonly byte[,] _elements;

        /// <param name="size">The sheet's size in units.</param>
        /// <param name="recommended">About how large a cell is to be.</param>
        public Elements(float2 size, float recommended)
        {
            (NumX, NumY) = ((uint)(size.X / recommended), (uint)(size.Y / recommended));
            UnitSize = new(size.X / NumX, size.Y / NumY);
            _elements = new byte[NumX, NumY];
            SetAreaUseful(0, 0, NumX, NumY, true);
        }

        public uint NumX { get; }
        public uint NumY { get; }

        /// <summary>How many cells are free.</summary>
        public uint NumUseful { get; private set; }

        /// <summary>The size of a cell in units.</summary>
        public float2 UnitSize { get; }

        public void SetAreaUseful(uint x, uint y, uint width, uint height, bool free)
        {
            NumUseful = free ? NumUseful + width * height : NumUseful - width * height;
            for (var row = y; row < y + height; row++)
            {
                for (var column = x; column < x + width; column++)
                    _elements[column, row] = free ? True : False;
            }
        }

        public bool Useful(uint x, uint y) => _elements[x, y] == True;

        /// <summary>Whether a block lies on the sheet, and is free.</summary>
        public bool CanSet(uint x, uint y, uint countX, uint countY)
        {
            if (x + countX > NumX || y + countY > NumY)
                return false;
            for (var row = y; row < y + countY; row++)
            {
                for (var column = x; column < x + countX; column++)
                {
                    if (!Useful(column, row))
                        return false;
                }
            }
            return true;
        }

        /// <summary>Finds the lowest free block, and there the first from the left.</summary>
        public bool FindSpace(uint width, uint height, out uint x, out uint y)
        {
            for (y = 0; NumUseful >= width * height && y < NumY; y++)
            {
                for (x = 0; x < NumX; x++)
                {
                    if (CanSet(x, y, width, height))
                        return true;
                }
            }
            x = y = Nowhere;
            return false;
        }
    }

    /// <summary>An effect on a sheet, with its cells.</summary>
    public class MapObjectContainer(uint x, uint y, uint width, uint height, UiFX effect)
    {
        private readonly ulong _data = (ulong)x << 48 | (ulong)y << 32 | width << 16 | height;
        private UiFXSprite? _sprite;

        public uint PosX => (ushort)(_data >> 48);
        public uint PosY => (ushort)(_data >> 32);
        public uint CountX => (ushort)(_data >> 16);
        public uint CountY => (ushort)_data;

        public UiFX MapObject { get; } = effect;

        public UiFXSprite? GetSprite(UiFXSheet sheet) => _sprite ??= sheet.CreateSprite(MapObject);

        public void Destroy()
        {
            Lifetime.Destroy(_sprite);
            _sprite = null;
        }
    }
}
