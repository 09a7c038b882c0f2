using Engine.Maths;
using Engine.Objects;

namespace Game.Screens;

/// <summary>
/// A sphere with the diameter of a body's height. The offset is the position of the body's origin inside it, from 0 to 1 on each axis.
/// </summary>
public record struct PMSphere(float3 position, float3 offset, float height, Quaternion facing);

/// <inheritdoc cref="PMSphere"/>
public record struct PMCylinder(float3 position, float3 offset, float height, float diameter, Quaternion facing);

/// <summary>Draws spheres and cylinders in the scene at the places where bodies collide.</summary>
public class PMCollision : Behaviour
{
    /// <summary>The template for spheres, with a diameter of 1 and the centre at the origin.</summary>
    public GameObject Sphere = null!;

    /// <summary>The template for cylinders, with a diameter of 1, a height of 2 and the centre at the origin.</summary>
    public GameObject Cylinder = null!;

    /// <summary>The created spheres. The unused ones are inactive.</summary>
    [field: NonSerialized]
    public List<GameObject> SphereList { get; } = [];

    /// <inheritdoc cref="SphereList"/>
    [field: NonSerialized]
    public List<GameObject> CylinderList { get; } = [];

    public void SetSphereShow(List<PMSphere> spheres)
    {
        EnsureCount(SphereList, Sphere, spheres.Count);
        for (var i = 0; i < spheres.Count; i++)
        {
            var (position, offset, height, facing) = spheres[i];
            Place(SphereList[i], position, facing, offset, new(height), new(height));
        }
    }

    public void HideSphereList() => SphereList.ForEach(sphere => sphere.SetActive(false));

    public void SetCylinderShow(List<PMCylinder> cylinders)
    {
        EnsureCount(CylinderList, Cylinder, cylinders.Count);
        for (var i = 0; i < cylinders.Count; i++)
        {
            var (position, offset, height, diameter, facing) = cylinders[i];
            Place(CylinderList[i], position, facing, offset, new(diameter, height, diameter), new(diameter, height / 2, diameter));
        }
    }

    public void HideCylinderList() => CylinderList.ForEach(cylinder => cylinder.SetActive(false));

    protected override void OnDestroyed()
    {
        foreach (var shape in SphereList.Concat(CylinderList))
            Lifetime.Destroy(shape);
    }

    private static void EnsureCount(List<GameObject> shapes, GameObject template, int count)
    {
        while (shapes.Count < count)
        {
            shapes.Add(Lifetime.Instantiate(template));
            Lifetime.KeepAcrossScenes(shapes[^1]);
        }
        for (var i = 0; i < shapes.Count; i++)
            shapes[i].SetActive(i < count);
    }

    private static void Place(GameObject shape, float3 position, Quaternion facing, float3 offset, float3 size, float3 scale)
    {
        shape.Transform.Position = position + Mathematics.Rotate(facing, (new float3(0.5f) - offset) * size);
        shape.Transform.LocalScale = scale;
    }
}
