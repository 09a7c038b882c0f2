/*
 * Feeds faulty shader texts to ShaderFile.Parse and checks that the FormatException names file and
 * line, with blank lines counted, or says what the file lacks as a whole.
 */
using Engine.Drawing;

namespace Engine.Tests.Drawing;

public class ShaderFileTests
{
    [Theory]
    [InlineData("@shader A\n@colour _Tint 1 x\n@pass Forward", "a.glsl, line 2")]
    [InlineData("@shader A\n\n@paint", "a.glsl, line 3")]
    [InlineData("@shader A\n@include Missing", "a.glsl, line 2")]
    [InlineData("void main() {}", "needs a name and a pass")]
    public void A_broken_shader_file_is_named_with_the_line(string text, string said) =>
        Assert.Contains(said, Assert.Throws<FormatException>(() => ShaderFile.Parse("a.glsl", text)).Message);
}
