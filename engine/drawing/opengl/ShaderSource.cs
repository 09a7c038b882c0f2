/*
 * Builds the full GLSL text of one shader stage from the bare code of a pass. Complete puts the
 * version and the defines first, then the shared declarations in Common, then the shader's
 * properties, and the code itself last. A property that can differ between instances becomes a
 * macro under its own name, so the code reads it like a plain uniform, whether the value comes
 * from the instance buffer or from the material. The bits for arrays and motions are set by
 * OpenGlDevice.FindProgram, and the layout of ViewBlock has to match OpenGlDevice.SetView.
 */
using System.Globalization;
using System.Text;

namespace Engine.Drawing.OpenGl;

/// <summary>Completes the code of a pass with what its shader declares.</summary>
internal static class ShaderSource
{
    /// <summary>An instanced property is two uniforms: where its array lies, and the material's own value.</summary>
    public const string ArraySuffix = "_Array", OwnSuffix = "_Own";

    /// <summary>Two variants beside those of the keywords, so that a plain draw pays for neither.</summary>
    public const uint HasArrays = 1u << 31, Moves = 1u << 30;

    /// <summary>
    /// The stage becomes a define, and Common checks for VERTEX to choose between vertex inputs and
    /// a plain instance variable. The same properties are declared in every stage.
    /// </summary>
    public static string Complete(Shader shader, uint keywords, string stage, string code)
    {
        // GLSL accepts nothing but blanks and comments before the version, so this line has to
        // stay first.
        var text = new StringBuilder("#version 430 core\n");
        text.Append(CultureInfo.InvariantCulture, $"#define {stage}\n");
        for (var i = 0; i < shader.Keywords.Count; i++)
        {
            // Bit i stands for the keyword at place i: a mask of 5 defines the first and the
            // third. Bits 30 and 31 are taken, so a shader can have at most 30 keywords.
            if ((keywords >> i & 1) != 0)
                text.Append(CultureInfo.InvariantCulture, $"#define {shader.Keywords[i]}\n");
        }
        if ((keywords & HasArrays) != 0)
            text.Append("#define HAS_ARRAYS\n");
        if ((keywords & Moves) != 0)
            text.Append("#define MOVES\n");
        // The defines have to come before this, since Common tests them to choose its variants.
        text.Append(Common);
        foreach (var property in shader.Properties)
        {
            var name = ShaderProperty.Name(property.Id);
            // Common declares this one itself, because toWorld needs it for meshes with motions. A
            // second declaration would clash with its macro.
            if (name == "_frame")
                continue;
            if (!property.IsInstanced)
            {
                var type = property.Kind switch
                {
                    ShaderPropertyKind.Texture => "sampler2D",
                    ShaderPropertyKind.Float => "float",
                    ShaderPropertyKind.Matrix => "mat4",
                    _ => "vec4",
                };
                text.Append(CultureInfo.InvariantCulture, $"uniform {type} {name};\n");
                continue;
            }
            // The number is the place of the first vector in the instance buffer, and a negative
            // one means that the material's own value counts. A float property called fade becomes
            // fade_Array and fade_Own, and fade itself turns into instanceNumber(fade_Array,
            // fade_Own).
            text.Append(CultureInfo.InvariantCulture, $"uniform int {name}{ArraySuffix};\n");
            text.Append(property.Kind switch
            {
                ShaderPropertyKind.Matrix =>
                    $"uniform mat4 {name}{OwnSuffix};\n#define {name} instanceMatrix({name}{ArraySuffix}, {name}{OwnSuffix})\n",
                ShaderPropertyKind.Float =>
                    $"uniform float {name}{OwnSuffix};\n#define {name} instanceNumber({name}{ArraySuffix}, {name}{OwnSuffix})\n",
                _ => $"uniform vec4 {name}{OwnSuffix};\n#define {name} instanceValue({name}{ArraySuffix}, {name}{OwnSuffix})\n",
            });
        }
        // The line count starts again here, so that compiler messages give the lines of the pass
        // and not those of the completed text.
        return text.Append("#line 1\n").Append(code).ToString();
    }

    /// <summary>
    /// Matrices take four vectors for each instance and values one, while numbers are packed four
    /// to a vector: with first at 20, instance 6 reads component 2 of vector 21. Without HAS_ARRAYS
    /// the same names are macros that give the material's value and never touch the buffer. In a
    /// mesh with motions, vertexUv2.y picks three neighbouring texels and the frame picks the row,
    /// so 2 reads columns 6, 7 and 8. These are the rows of a matrix, but mat4 takes columns, hence
    /// the transpose.
    /// </summary>
    private const string Common = """
        layout(std140, binding = 0) uniform ViewBlock {
            mat4 view;
            mat4 projection;
            vec4 eye;       // w is 1 for an orthographic view
            vec4 ahead;
            vec4 screen;    // width, height and their inverses
            vec4 time;      // seconds of game time
            vec4 finished;  // x is 1 where colours go straight to the screen, y where there is haze
        };
        layout(std430, binding = 0) readonly buffer InstanceBlock { vec4 instances[]; };
        uniform bool receivesShadows;
        #ifdef VERTEX
        layout(location = 0) in vec3 vertexPosition;
        layout(location = 1) in vec3 vertexNormal;
        layout(location = 2) in vec4 vertexTangent;
        layout(location = 3) in vec4 vertexColour;
        layout(location = 4) in vec2 vertexUv;
        layout(location = 5) in vec2 vertexUv2;
        layout(location = 6) in mat4 instanceToWorld;
        #define instance gl_InstanceID
        #else
        // Set it from a flat input before reading an instanced property here.
        int instance = 0;
        #endif
        #ifdef HAS_ARRAYS
        // Each place that reads an array costs a machine without a graphics card much, also when it is compiled.
        vec4 instanceColumn(int first, mat4 own, int column) { return first < 0 ? own[column] : instances[first + instance * 4 + column]; }
        mat4 instanceMatrix(int first, mat4 own) {
            return mat4(instanceColumn(first, own, 0), instanceColumn(first, own, 1),
                instanceColumn(first, own, 2), instanceColumn(first, own, 3));
        }
        vec4 instanceValue(int first, vec4 own) { return first < 0 ? own : instances[first + instance]; }
        float instanceNumber(int first, float own) { return first < 0 ? own : instances[first + instance / 4][instance % 4]; }
        #else
        #define instanceColumn(first, own, column) ((own)[column])
        #define instanceMatrix(first, own) (own)
        #define instanceValue(first, own) (own)
        #define instanceNumber(first, own) (own)
        #endif
        // The moment that is shown of something that moves: in a mesh with motions, the number of the frame.
        uniform int _frame_Array;
        uniform float _frame_Own;
        #define _frame instanceNumber(_frame_Array, _frame_Own)
        #ifdef VERTEX
        #ifdef MOVES
        uniform sampler2D motions;
        mat4 toWorld() {
            ivec2 at = ivec2(int(vertexUv2.y + 0.5) * 3, int(_frame));
            return instanceToWorld * transpose(mat4(
                texelFetch(motions, at, 0), texelFetch(motions, at + ivec2(1, 0), 0), texelFetch(motions, at + ivec2(2, 0), 0),
                vec4(0.0, 0.0, 0.0, 1.0)));
        }
        #else
        mat4 toWorld() { return instanceToWorld; }
        #endif
        #endif
        #ifdef QUICK
        // These curves come so close to the exact ones below that nobody sees the difference.
        vec3 toScreen(vec3 v) {
            vec3 root = sqrt(max(v, 0.0)), fourth = sqrt(root);
            return 0.6620 * root + 0.6841 * fourth - 0.3236 * sqrt(fourth) - 0.0225 * v;
        }
        vec3 toLight(vec3 v) { return v * (v * (v * 0.3053 + 0.6822) + 0.0125); }
        #else
        float toScreen(float v) { return v <= 0.0031308 ? v * 12.92 : 1.055 * pow(v, 1.0 / 2.4) - 0.055; }
        vec3 toScreen(vec3 v) { return vec3(toScreen(v.r), toScreen(v.g), toScreen(v.b)); }
        float toLight(float v) { return v <= 0.04045 ? v / 12.92 : pow((v + 0.055) / 1.055, 2.4); }
        vec3 toLight(vec3 v) { return vec3(toLight(v.r), toLight(v.g), toLight(v.b)); }
        #endif

        """;
}
