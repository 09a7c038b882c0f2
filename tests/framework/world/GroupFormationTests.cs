/*
 * Seats members in a GroupFormation of four places and checks who sits where. The first test plays
 * a text of moves through Request and Restore, then reads the seats back as letters, which works
 * because a member's entity index is the code of its letter. The second follows one seat index
 * while others leave, and tries the calls that must be refused.
 */
using Engine.Entities;
using Framework.World;
using static Framework.World.GroupFormationOptions;

namespace Framework.Tests.World;

public class GroupFormationTests
{
    /// <summary>"A5" seats A with priority 5, "-A" takes its seat back. "." is a gap.</summary>
    [Theory]
    [InlineData(0, "A1 B9 C5", "ABC")]
    [InlineData(0, "A1 B1 C1 -A", "BC")]
    [InlineData(0, "A1 B1 C1 -A -B", "C")]
    [InlineData(Ordered, "A5 B1 C3", "ACB")]
    [InlineData(Ordered, "A5 B1 C3 D5", "ADCB")]
    [InlineData(KeepNullSeat, "A1 B1 -A", ".B")]
    [InlineData(KeepNullSeat, "A1 B1 -A C1", "CB")]
    [InlineData(KeepNullSeat, "A1 B1 C1 -B -C", "A")]
    [InlineData(KeepNullSeat, "A1 B2 C2 -B D3", "D.C")]
    [InlineData(KeepNullSeat | Ordered, "A5 B4 C3 D2 -C E5", "AEBD")]
    [InlineData(0, "A1 B1 C1 D1 E9", "ABCD")]
    public void Members_take_seats_and_leave_them(GroupFormationOptions options, string moves, string seats)
    {
        // Without options a newcomer to a full formation is turned away, even E9. Ordered sorts by
        // falling priority, and equals keep their order of arrival: A5 B1 C3 D5 gives ADCB. With
        // KeepNullSeat as well, E5 goes behind A5 and B moves into the gap that C left: AEBD.
        using var formation = new GroupFormation(4, options);
        foreach (var move in moves.Split(' '))
        {
            if (move[0] == '-')
                formation.Restore(0, Member(move[1]));
            else
                formation.Request(Member(move[0]), 0.5f, move[1] - '0');
        }

        // Max covers gaps between members but not those at the end: after "-B -C" only A's seat is
        // left. Count leaves out gaps, as the last check shows.
        var found = Enumerable.Range(0, formation.Max).Select(i => formation[i].Occupier).Select(e => e.IsNull ? '.' : (char)e.Index);
        Assert.Equal(seats, string.Concat(found));
        Assert.Equal(seats.Count(char.IsLetter), formation.Count);
    }

    [Fact]
    public void A_member_finds_its_seat_again_when_others_have_moved()
    {
        using var formation = new GroupFormation(4, 0);
        formation.Request(Member('A'), 1, 0);
        // B gets its index while A still sits in front. When A leaves, B moves to seat 0, and
        // Verify corrects the index through the reference.
        var index = formation.Request(Member('B'), 2, 7);
        formation.Restore(0, Member('A'));

        Assert.True(formation.Verify(ref index, Member('B'), out var seat));
        Assert.Equal(0, index);
        Assert.Equal(7, seat.Priority);
        Assert.Equal(2, seat.Radius);
        // For a member without a seat, Verify returns false and sets the index to -1.
        var lost = 0;
        Assert.False(formation.Verify(ref lost, Member('A'), out _));
        Assert.Equal(-1, lost);
        Assert.Throws<InvalidOperationException>(() => formation.FixedAdd(Member('C'), 0, 0));
        Assert.Throws<InvalidOperationException>(() => formation.Restore(0, Member('C')));
        // B has a seat, but the index 4 lies outside 0 to 3 and is refused all the same.
        Assert.Throws<IndexOutOfRangeException>(() => formation.Restore(4, Member('B')));
    }

    private static EntityAbbr Member(char name) => new Entity(name, 1);
}
