/*
 * Checks the conversion of authored trees into native memory and the driver that plays them.
 * Convert turns a root task into a NativeBehaviorTreeStatic, and a NativeBehaviorTree built on
 * that is ticked by BehaviorDriver. Author makes up random trees, which are played natively and by
 * PlainTree, and the notes of both must agree frame by frame. The other tests look at the layout
 * of the converted nodes, at record sizes and at the trees that the converter refuses.
 */
using System.Runtime.InteropServices;
using Framework.Actions;
using Framework.Ai;
using Framework.Tests.Actions;
using Framework.World;

namespace Framework.Tests.Behaviors;

public sealed unsafe class NativeTreeTests
{
    [Fact]
    public void Random_trees_take_the_same_steps_as_those_that_are_told_plainly()
    {
        // Frames begin above 0, because PlainTree uses 0 as a frame that doesn't occur.
        const int first = 100;
        const int frames = 30;
        var finished = 0;
        // The seed alone decides the tree, so the number in a failure message is enough to build
        // it again.
        for (var seed = 0; seed < 3000; seed++)
        {
            var root = new Author(new Random(seed)).WriteTask(0, isSure: true);
            var compiled = Convert(root);
            var tree = new NativeBehaviorTree(compiled);
            var plain = new PlainTree(root);
            ActionNotes.Read();
            for (var frame = first; frame < first + frames && plain.Outcome == null; frame++)
            {
                var context = new NativeActionEx { Time = new(frame) };
                BehaviorDriver.Tick(tree, &context);
                // Both players write to the same notes, so the native ones are taken out before
                // the plain tree runs.
                var played = ActionNotes.Read();
                plain.Run(frame);
                Assert.True(ActionNotes.Read() is var told && told == played, $"Tree {seed}:\n{told}\n{played}");
                // A negative Current means that the native tree is over and that Code holds its
                // answer. While it runs, both sides are null.
                Assert.Equal(plain.Outcome, tree.Current < 0 ? tree.Code : null);
            }
            finished += plain.Outcome == null ? 0 : 1;
            tree.Dispose();
            compiled.Dispose();
        }
        // Guards the comparison itself: if nearly all trees ended, or hardly one did, either long
        // runs or final answers would go almost unchecked.
        Assert.InRange(finished, 500, 2500);
    }

    [Fact]
    public void Nodes_lie_one_level_behind_the_other_without_those_that_are_left_out()
    {
        var tree = Convert(new RepeaterTask
        {
            RepeatForever = { Value = true },
            Children =
            [
                new SequenceTask { Disabled = true, Children = [new ParallelTask { Children = [new AnswerTask()] }] },
                new SequenceTask
                {
                    Children = [new AnswerTask { Disabled = true }, new SmallTask(), new SelectorTask(), new LargeTask()],
                },
            ],
        });
        // The repeater, one sequence, the small and the large task remain. A task that is switched
        // off takes along what is below it, and the selector is left out for having no children.
        Assert.Equal(4, tree.Count);
        Assert.Equal(3, tree.Depth);
        Assert.Equal(128, tree.Bytes);
        // Offsets count steps of 8 bytes, and a node is a head of 16 bytes and a body, rounded up.
        // The repeater takes 16 + 12, so 4 steps; the sequence 16 + 8, so 3; the small action 16 +
        // 10, so 4; the large one 16 + 24, so 5. These 16 steps are the 128 bytes.
        Assert.Equal([0, 4, 7, 11], new Span<ushort>(tree.Offsets, tree.Count).ToArray());
        var repeater = *tree.GetAction(0)->Body<NativeRepeaterNode>();
        Assert.Equal(1, repeater.Child);
        Assert.Equal(int.MaxValue, repeater.RepeatCount);
        var sequence = *tree.GetAction(1)->Body<NativeSequenceNode>();
        // Siblings lie side by side, so the index of the first child and a count are enough: here
        // nodes 2 and 3.
        Assert.Equal(2, sequence.Child);
        Assert.Equal(2, sequence.ChildCount);
        // This answer of a child ends the sequence at once; the other is what the sequence gives
        // when its children have passed.
        Assert.Equal(NativeActionNodeReturn.Failed, sequence.Interruption);
        Assert.Equal(NativeActionNodeReturn.Succeed, sequence.PassedReturn);
        Assert.Equal(BehaviorNodeDefinition.Function, tree.GetAction(3)->TypeIndex);
        Assert.Equal(7, tree.GetAction(3)->Body<Large>()->First);
        tree.Dispose();
    }

    /// <summary>
    /// The offsets in the test above follow from the first three sizes, so a changed record shows
    /// up in both tests.
    /// </summary>
    [Fact]
    public void Records_that_lie_in_native_memory_keep_their_sizes() => Assert.Equal(
        [16, 8, 12, 12, 8, 320, 16, 48],
        [
            sizeof(NativeBehaviorNode), sizeof(NativeSequenceNode), sizeof(NativeRepeaterNode), sizeof(NativeReturnNode),
            sizeof(NativeUntilNode), sizeof(NativeBehaviorContext), sizeof(NativeBehaviorRunningStackItem),
            new SkillSelectSubEntityActionNode().DataBytes,
        ]);

    public static TheoryData<string, BehaviorTask?> BrokenTrees()
    {
        var twice = new AnswerTask();
        var circle = new SequenceTask();
        // The sequence stands inside itself. The converter has to report a repeated task here, and
        // not one that lies too deep.
        circle.Children.Add(new InverterTask { Children = [circle] });
        BehaviorTask deep = new AnswerTask();
        // MaxDepth inverters and the leaf inside them make one level more than is allowed.
        for (var i = 0; i < BehaviorConverter.MaxDepth; i++)
            deep = new InverterTask { Children = [deep] };
        // Wide(1, 256) has one child too many below a single task. Wide(255, 255) keeps to that
        // limit, but its 65,025 leaves need over a million bytes for their 16-byte heads alone.
        // The most is 524,280, which is as far as a ushort offset reaches in steps of 8: 65,535 *
        // 8.
        return new()
        {
            { "the tree has no task that is switched on", null },
            { "the tree has no task that is switched on", new SequenceTask() },
            { "no task below it is switched on", new InverterTask { Children = [new SequenceTask()] } },
            { "Framework.Ai.ParallelTask is not supported", new ParallelTask { Children = [new AnswerTask()] } },
            { "the task stands in its tree a second time", new SequenceTask { Children = [twice, twice] } },
            { "the task stands in its tree a second time", circle },
            { "more than 24 tasks stand inside each other", deep },
            { "256 tasks stand below it, but 255 are the most", Wide(1, 256) },
            { "the tasks before it take more than 524280 bytes", Wide(255, 255) },
        };

        static SequenceTask Wide(int count, int children) => new()
        {
            Children = [.. Enumerable.Range(0, count).Select(_ => new SequenceTask
            {
                Children = [.. Enumerable.Range(0, children).Select(_ => new AnswerTask())],
            })],
        };
    }

    [Theory]
    [MemberData(nameof(BrokenTrees), DisableDiscoveryEnumeration = true)]
    public void A_tree_that_cant_run_is_refused(string problem, BehaviorTask? root) =>
        Assert.Equal(problem, Assert.Throws<BehaviorTaskException>(() => Convert(root)).Message);

    private static NativeBehaviorTreeStatic Convert(BehaviorTask? root) =>
        BehaviorConverter.Convert(new BehaviorTreeAsset { Root = root }, new(30), CombatRuntimeType.Normal);

    private sealed class Author(Random random)
    {
        private int _id;

        /// <summary>One that isn't sure may be left out.</summary>
        public BehaviorTask WriteTask(int depth, bool isSure)
        {
            // From depth 6 on there are only leaves, so a tree has seven levels at most.
            var kind = depth < 6 ? random.Next(12) : 11;
            // Ids are numbered through, so a note points to one leaf. A repeater may draw the
            // count 0, which still means one run.
            BehaviorTask task = kind switch
            {
                < 3 => new SequenceTask(),
                < 5 => new SelectorTask(),
                5 => new RepeaterTask { Count = { Value = random.Next(5) }, RepeatForever = { Value = random.Next(4) == 0 } },
                6 => new UntilSuccessTask(),
                7 => new UntilFailureTask(),
                8 => new InverterTask(),
                9 => random.Next(2) == 0 ? new ReturnSuccessTask() : new ReturnFailureTask(),
                _ => new AnswerTask { Id = ++_id, IsTold = random.Next(3) == 0 },
            };
            task.Disabled = !isSure && random.Next(6) == 0;
            if (task is ControlTask control)
            {
                var count = task is Composite ? random.Next(isSure ? 1 : 0, 5) : 1;
                // The last child of a sure task must be there too. Below a decorator it must be in
                // any case, because the converter refuses a decorator with nothing under it. An
                // unsure composite may end up empty and is then left out.
                for (var i = 0; i < count; i++)
                    control.Children.Add(WriteTask(depth + 1, isSure: i == count - 1 && (isSure || task is Decorator)));
            }
            return task;
        }
    }

    /// <summary>
    /// Ten bytes are no multiple of 8, so the node behind this one shows whether offsets are
    /// rounded up.
    /// </summary>
    [StructLayout(LayoutKind.Sequential, Size = 10)]
    private struct Small : INativeAction
    {
        public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => NativeActionNodeReturn.Succeed;
    }

    private sealed class SmallTask : NativeBehaviorNode<Small>
    {
        protected override void InitializeNativeData(ref Small data, in NativeActionCreateEssential essential) { }
    }

    [StructLayout(LayoutKind.Sequential, Size = 24)]
    private struct Large : INativeAction
    {
        public int First;

        public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => NativeActionNodeReturn.Succeed;
    }

    private sealed class LargeTask : NativeBehaviorNode<Large>
    {
        /// <summary>
        /// The layout test reads the 7 back, which shows that a task fills the body of its own
        /// node.
        /// </summary>
        protected override void InitializeNativeData(ref Large data, in NativeActionCreateEssential essential) => data.First = 7;
    }
}
