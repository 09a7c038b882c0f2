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
            Point = pointer.Pointer;
        }

        public int Slot { get; }

        /// <summary>Whether the card fits where the player points.</summary>
        public bool Fits => _pointer is SelectionPointer { Result: true };

        /// <summary>The point of the screen at which the player points.</summary>
        public float2 Point { get; set; }

        private OperationInputSystem Input => _hand._level.Input!;

        /// <summary>Shows on the map where the card would go.</summary>
        public void Aim() => Input.SetPointer(Point);

        /// <summary>Plays the card where the player points. If that fails, it has to be put back.</summary>
        public CardPlay Play()
        {
            var result = _hand.Check(Slot, out var prop, out var launched, out _);
            if (result != CardPlay.Played)
                return result;
            // The card's unit may have been spawned or removed meanwhile.
            if (_launched != launched->Entity)
                return CardPlay.Busy;
            Aim();
            if (!Input.EndPlace())
                return CardPlay.NoRoom;
            _hand.Settle(Slot, prop, launched);
            return CardPlay.Played;
        }

        public void PutBack() => _pointer.Status = SelectionPointerStatus.Cancel;
    }
}
