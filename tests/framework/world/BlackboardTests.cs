/*
 * Checks the blackboard, a row of 16 places of four bytes that values of one to four places are
 * written to by index, and the addresses and variables that refer to it.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Tests.World;

public unsafe class BlackboardTests
{
    [Fact]
    public void A_wide_value_covers_the_places_behind_its_own()
    {
        var blackboard = new NativeBlackboard();
        blackboard.Set(5, 7);
        // Takes the places 4, 5 and 6, so the 7 at place 5 is overwritten with the bits of 2,
        // while place 7 stays 0.
        blackboard.Set(4, new float3(1, 2, 3));

        Assert.Equal(BitConverter.SingleToInt32Bits(2), blackboard.Get<int>(5));
        Assert.Equal(new float3(1, 2, 3), blackboard.Get<float3>(4));
        Assert.Equal(3, *blackboard.GetPointer<float>(6));
        Assert.Equal(0, blackboard.Get<int>(7));
    }

    /// <summary>
    /// A value fits if its last place is at most 15: 16 bytes at 12 end there, at 13 they don't.
    /// Times four, 1 &lt;&lt; 30 wraps to 0 in 32 bits, so a check on the byte offset alone would
    /// let it pass.
    /// </summary>
    [Theory]
    [InlineData(16, 12, true)]
    [InlineData(16, 13, false)]
    [InlineData(12, 13, true)]
    [InlineData(8, 14, true)]
    [InlineData(8, 15, false)]
    [InlineData(4, 15, true)]
    [InlineData(4, 16, false)]
    [InlineData(4, -1, false)]
    [InlineData(4, 1 << 30, false)]
    public void Nothing_is_written_beyond_the_last_place(int bytes, int index, bool fits)
    {
        // The one in the middle is written to. Its neighbours are counted too, 48 places in all,
        // so a stray 1 before or behind it shows.
        var blackboards = stackalloc NativeBlackboard[3];
        var data = stackalloc int[] { 1, 1, 1, 1 };
        // Raw bytes and typed values must keep to the same limits.
        Action[] writes = [() => blackboards[1].Set(index, bytes, data), () => Write(ref blackboards[1])];
        foreach (var write in writes)
        {
            blackboards[1] = default;
            if (fits)
                write();
            else
                Assert.Throws<OutOfMemoryException>(write);
            Assert.Equal(fits ? bytes / 4 : 0, new ReadOnlySpan<int>(blackboards, 48).Count(1));
        }

        void Write(ref NativeBlackboard blackboard)
        {
            switch (bytes)
            {
                case 4: blackboard.Set(index, 1); break;
                case 8: blackboard.Set(index, new int2(1, 1)); break;
                case 12: blackboard.Set(index, new int3(1, 1, 1)); break;
                default: blackboard.Set(index, new int4(1, 1, 1, 1)); break;
            }
        }
    }

    [Fact]
    public void Raw_data_is_made_of_whole_places()
    {
        var blackboard = new NativeBlackboard();
        // The size is checked first: neither the index beyond the end nor the null pointer
        // matters.
        Assert.Equal("6 must be multiple of 4", Assert.Throws<Exception>(() => blackboard.Set(99, 6, null)).Message);
    }

    [Fact]
    public void An_address_steps_through_the_places()
    {
        // The index wraps within its own eight bits, 255 + 1 giving 0, and must not carry over
        // into scope, dimension or type.
        var address = new BlackboardAccessor(RoutineScope.Track, 255, 1, VariableValueType.Float) + 1;
        Assert.Equal(RoutineScope.Track, address.Scope);
        Assert.Equal(0, address.Index);
        Assert.Equal(1, address.Dimension);
        Assert.Equal(VariableValueType.Float, address.ValueType);
        Assert.Equal("[Track:0]", address.ToString());
    }

    [Fact]
    public void A_plain_value_is_a_constant_parameter()
    {
        Variable<float> speed = 5;
        // With an address the variable is no constant, and its text names the address instead of
        // the 5.
        var addressed = new Variable<float>(new(RoutineScope.MasterNumber, 2, 1, VariableValueType.Float), 5);

        Assert.True(speed.IsConstant);
        Assert.Equal("Single 5", speed.ToString());
        Assert.False(addressed.IsConstant);
        Assert.Equal("Single MasterNumber 2", addressed.ToString());
    }
}
