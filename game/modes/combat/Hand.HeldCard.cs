using Engine.Entities;
using Framework.Presentation;

namespace Game.Modes;

// This part lets the player hold a card.
public sealed unsafe partial class Hand
{
    /// <summary>Lets the player take up the card in a slot. Null if it can't be played now, regardless of its price.</summary>
    /// <param name="index">The index of the slot.</param>
    /// <param name="point">The position of the pointer on the screen.</param>
    public HeldCard? Take(int index, float2 point) =>
        _slots[index] is { } card && TryGet(_ids[index], out var prop)
            && FindLaunch(card, prop, out var launched, out var master) == CardPlay.Played
            && _level.Request(launched->Entity, point, master->Entity) is { } pointer
            ? new(this, index, launched->Entity, pointer)
            : null;

    /// <summary>A card from the moment when the player takes it up until he plays it or puts it back.</summary>
    public sealed class HeldCard
    {
        private readonly Hand _hand;

        /// <summary>What the card launches: itself, or the skill that gives its unit another star.</summary>
        private readonly Entity _launched;

        private readonly ISelectionPointer _pointer;

        internal HeldCard(Hand hand, int slot, Entity launched, ISelectionPointer pointer)
        {
            _hand = hand;
            _launched = launched;
            _pointer = pointer;
            Slot = slot;
        }

        public int Slot { get; }

        /// <summary>Whether the card fits where the player points.</summary>
        public bool Fits => _pointer is SelectionPointer { Result: true };

        /// <summary>The point of the screen at which the player last pointed.</summary>
        public float2 Point => _pointer.Pointer;

        private OperationInputSystem Input => _hand._level.Input!;

        /// <summary>Shows at a point of the screen where the card would go.</summary>
        public void MoveTo(float2 point) => Input.SetPointer(point);

        /// <summary>Plays the card at a point of the screen. If that fails, it has to be put back.</summary>
        public CardPlay Play(float2 point)
        {
            var result = _hand.Check(Slot, out var prop, out var launched, out _);
            if (result != CardPlay.Played)
                return result;
            // The card's unit may have been spawned or removed meanwhile.
            if (_launched != launched->Entity)
                return CardPlay.Busy;
            MoveTo(point);
            if (!Input.EndPlace())
                return CardPlay.NoRoom;
            _hand.Settle(Slot, prop, launched);
            return CardPlay.Played;
        }

        public void PutBack() => _pointer.Status = SelectionPointerStatus.Cancel;
    }
}
