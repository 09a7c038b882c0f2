/*
 * Draws an unchanging scene into a target of its own, as a unit that the cost of other frames can
 * be divided by. Shader, meshes, places and target are made once and kept, so that later calls
 * only draw. Each call sets the target, view and instances, draws the grounds and then the cloths
 * from one shared list of places, and reads the result back.
 */
using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Maths;

namespace Gallery.Tests;

/// <summary>
/// A picture that stays the same, whatever becomes of the game: small triangles before a ground that fills it. What it costs says how fast
/// this machine draws just now.
/// </summary>
internal static class FixedPicture
{
    /// <summary>
    /// These set the load: a cloth has 48 * 48 * 2 = 4608 triangles, so 16 copies make 73,728.
    /// Changing any of them changes the unit, and bounds that were measured in it no longer hold.
    /// </summary>
    private const int Width = 640, Height = 360, Rows = 48, Copies = 16, Grounds = 16;

    /// <summary>
    /// Light is worked out from a corner's place alone, so the meshes need only positions, and
    /// neither time nor textures can change the picture.
    /// </summary>
    private const string Code = """
        @shader FixedPicture
        @pass Forward
        @vertex
        out vec3 lit;
        out vec3 shaded;

        void main() {
            vec4 at = toWorld() * vec4(vertexPosition, 1.0);
            vec3 facing = normalize(mat3(instanceToWorld) * vec3(sin(at.x * 9.0), cos(at.y * 9.0), -1.0));
            float sun = max(dot(facing, normalize(vec3(-0.4, 0.5, -0.7))), 0.0);
            shaded = vec3(0.2, 0.25, 0.3) + 0.1 * pow(1.0 - abs(facing.z), 3.0);
            lit = shaded + vec3(0.9, 0.6, 0.4) * sun;
            gl_Position = projection * (view * at);
        }
        @fragment
        in vec3 lit;
        in vec3 shaded;
        layout(location = 0) out vec4 picture;

        void main() {
            vec2 spot = fract(gl_FragCoord.xy * 0.03) - 0.5;
            picture = vec4(sqrt(mix(lit, shaded, smoothstep(0.1, 0.12, dot(spot, spot)))), 1.0);
        }
        """;

    private static readonly Material Material = new((Shader)ShaderFile.Parse("FixedPicture", Code));
    private static readonly RenderTexture Target = new(Width, Height, depthBits: 24);
    /// <summary>
    /// Overwritten by each draw and kept, so that drawing needn't allocate it anew.
    /// </summary>
    private static readonly byte[] Pixels = new byte[Width * Height * 4];
    private static readonly Mesh Cloth = Weave();

    /// <summary>The grounds from back to front, so that each is drawn as a whole; then the copies of the cloth.</summary>
    private static readonly float4x4[] Places =
    [
        .. Enumerable.Range(0, Grounds).Select(i => float4x4.Transformation(new(0, 0, 0.9f - i * 0.03f), Quaternion.Identity, new(2))),
        .. Enumerable.Range(0, Copies).Select(i =>
            float4x4.Transformation(new(i % 4 * 0.5f - 0.75f, i / 4 * 0.5f - 0.75f, 0.3f), Quaternion.Identity, new(0.4f))),
    ];

    /// <summary>Draws it, and waits until it is finished.</summary>
    public static void Draw()
    {
        var device = Gallery.Device;
        device.SetTarget(Target, null);
        device.Clear(ClearFlags.All, float4.Zero);
        // With both matrices the identity, places count directly in the picture's own range from
        // -1 to 1.
        device.SetView(new(float4x4.Identity, float4x4.Identity, Width, Height, IsFinished: true));
        device.SetInstances(MemoryMarshal.Cast<float4x4, float4>(Places), []);
        device.Draw(new(Mesh.Quad, 0, Material, 0, RenderState.Default, Grounds, 0, 0, 0, false));
        // The offset counts in float4, four to a matrix: 16 * 4 = 64 skips the places of the
        // grounds.
        device.Draw(new(Cloth, 0, Material, 0, RenderState.Default, Copies, Grounds * 4, 0, 0, false));
        // Nobody looks at the pixels. Reading them makes the processor wait for the drawing, which
        // could otherwise still be going on when the measurement ends.
        device.Read(Target, Pixels);
    }

    private static Mesh Weave()
    {
        // A grid of 49 by 49 corners, from -0.5 to 0.5 each way. Corner 50, for example, is in
        // column 1 of row 1.
        var corners = Enumerable.Range(0, (Rows + 1) * (Rows + 1))
            .Select(i => new float3(i % (Rows + 1), i / (Rows + 1), 0) / Rows - new float3(0.5f, 0.5f, 0)).ToArray();
        var mesh = new Mesh { Positions = corners };
        mesh.SetIndices([.. Enumerable.Range(0, Rows * Rows).SelectMany(i =>
        {
            // The lower left corner of square i. Rows have one corner more than squares, so square
            // 48, the first of row 1, begins at corner 49 and takes 49, 98, 50 and 50, 98, 99.
            var first = i / Rows * (Rows + 1) + i % Rows;
            int[] square = [first, first + Rows + 1, first + 1, first + 1, first + Rows + 1, first + Rows + 2];
            return square;
        })]);
        return mesh;
    }
}
