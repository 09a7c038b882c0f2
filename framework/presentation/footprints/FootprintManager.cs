using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Stands on a foot of a model, and leaves a print on the ground at each of its steps.</summary>
public class FootprintGenerator : Behaviour
{
    private FootprintManager? _manager;

    /// <summary>The heights within the parent at which the foot stands again, and above which it is lifted.</summary>
    public float StandY, LiftY;

    /// <summary>The relief of the print.</summary>
    public Texture2D? NormalMap;

    /// <summary>The seconds for which the print is seen.</summary>
    public float Duration = 10;

    /// <summary>The part whose height is watched; by default the generator's own.</summary>
    public Transform? Joint;

    public FootstepStatus Status = FootstepStatus.Lift;

    public bool UpdateStep() => Footstep.Update(ref Status, (Joint ?? Transform).LocalPosition.Y, StandY, LiftY);

    protected override void OnEnabled()
    {
        _manager = FootprintManager.Instance;
        _manager?.RegisterGenerator(this);
    }

    protected override void OnDisabled()
    {
        _manager?.UnRegisterGenerator(this);
        _manager = null;
    }
}

public class FootprintManagerWrapper : ConfigurableComponentWrapper<FootprintManager>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>Keeps the footprints of a map, which fade, and draws them into the relief of the ground.</summary>
public class FootprintManager
    : ConfigurableComponent<FootprintManagerWrapper>, IInitializable, ILateUpdate, IDestroyable, IFootprintExecution
{
    private const int DownSample = 2;

    private readonly List<FootprintGroup> _Groups = new(4);
    private readonly List<FootprintGenerator> _generators = [];
    private Mesh sharedMesh = null!;

    public FootprintManager() => Instance = this;

    /// <summary>The newest manager.</summary>
    public static FootprintManager? Instance { get; private set; }

    /// <summary>The number of prints that were seen in the last frame.</summary>
    public int footprintCount { get; private set; }

    public void Initialize() => sharedMesh = LayDown(Mesh.Quad);

    public override void OnStart()
    {
        base.OnStart();
        FootprintRenderManager.SetExecution(this, CameraManager.Instance?.Camera, DownSample);
    }

    public void RegisterGenerator(FootprintGenerator generator) => _generators.Add(generator);

    public void UnRegisterGenerator(FootprintGenerator generator) => _generators.Remove(generator);

    public void CreateFootprint(Texture2D? texture, in float4x4 matrix, float duration)
    {
        var group = _Groups.Find(group => group.texture == texture);
        if (group == null)
            _Groups.Add(group = new(texture, sharedMesh));
        group.Add(matrix, duration);
    }

    public void LateUpdate()
    {
        foreach (var generator in _generators)
        {
            if (!generator.UpdateStep())
                continue;
            var place = generator.Transform;
            var turn = Mathematics.FromEuler(new(0, Mathematics.ToEuler(place.Rotation).Y, 0));
            CreateFootprint(generator.NormalMap, float4x4.Transformation(place.Position, turn, place.LossyScale), generator.Duration);
        }
        footprintCount = 0;
        foreach (var group in _Groups)
        {
            group.Update(GameTime.Delta);
            footprintCount += group.Count;
        }
    }

    public int OnCameraSetup(CommandList commands) => footprintCount;

    public void Execute(CommandList commands)
    {
        foreach (var group in _Groups)
            group.Render(commands);
    }

    public void OnCameraCleanup(CommandList commands) { }

    public override void OnEnd()
    {
        base.OnEnd();
        FootprintRenderManager.SetExecution(null, null, DownSample);
        _Groups.ForEach(group => group.Destroy());
        _Groups.Clear();
        footprintCount = 0;
    }

    public void Destroy()
    {
        Lifetime.Destroy(sharedMesh);
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Turns a mesh that faces the viewer so that it faces up.</summary>
    private static Mesh LayDown(Mesh mesh)
    {
        var turn = Mathematics.FromEuler(new(90, 0, 0));
        var flat = new Mesh { Name = "Footprint", Positions = Turn(mesh.Positions), Normals = Turn(mesh.Normals), Uv = mesh.Uv };
        var tangents = mesh.Tangents.ToArray();
        foreach (ref var tangent in tangents.AsSpan())
            tangent = new(Mathematics.Rotate(turn, new(tangent.X, tangent.Y, tangent.Z)), tangent.W);
        flat.Tangents = tangents;
        flat.SetIndices(mesh.Indices);
        return flat;

        float3[] Turn(ReadOnlySpan<float3> directions)
        {
            var turned = directions.ToArray();
            foreach (ref var direction in turned.AsSpan())
                direction = Mathematics.Rotate(turn, direction);
            return turned;
        }
    }
}

/// <summary>The footprints with the same relief, which are one draw.</summary>
public sealed class FootprintGroup
{
    private const int Capacity = 128;

    private static readonly int Bump = ShaderProperty.Id("_BumpMap"), Values = ShaderProperty.Id("INS_VALUES");

    private readonly Mesh sharedMesh;
    private readonly Material material = new(Shader.Find("Kelvor/Footprint")!);
    private readonly List<float4x4> lstMatrix = new(Capacity);

    /// <summary>The seconds for which each print is seen, and those that are left.</summary>
    private readonly List<float4> lstValues = new(Capacity);
    private readonly PropertyBlock propertyBlock = new();

    public FootprintGroup(Texture2D? texture, Mesh mesh)
    {
        this.texture = texture;
        sharedMesh = mesh;
        material.SetTexture(Bump, texture);
    }

    public Texture2D? texture { get; }

    public int Count => lstMatrix.Count;

    public void Add(in float4x4 matrix, float duration)
    {
        lstMatrix.Add(matrix);
        lstValues.Add(new(duration, duration, 0, 0));
    }

    public void Update(float delta)
    {
        for (var i = lstValues.Count - 1; i >= 0; i--)
        {
            var left = lstValues[i].Y - delta;
            if (left > 0)
            {
                lstValues[i] = lstValues[i] with { Y = left };
                continue;
            }
            lstValues.RemoveAt(i);
            lstMatrix.RemoveAt(i);
        }
    }

    public void Render(CommandList commands)
    {
        if (Count == 0)
            return;
        propertyBlock.Clear();
        propertyBlock.SetVectors(Values, CollectionsMarshal.AsSpan(lstValues));
        commands.DrawInstanced(sharedMesh, 0, material, 0, CollectionsMarshal.AsSpan(lstMatrix), propertyBlock);
    }

    public void Destroy() => Lifetime.Destroy(material);
}
