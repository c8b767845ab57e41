/*
 * Checks the undo history with commands that write what happens to them into a list. That list is
 * also the context handed to the container, so doing, undoing and dropping end up in one sequence
 * that a test can compare as a whole.
 */
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class CommandContainerTests
{
    private readonly List<string> _done = [];
    private readonly CommandContainer<Edit, List<string>> _history;

    /// <summary>
    /// Assigned here because a field initializer cannot use another instance field.
    /// </summary>
    public CommandContainerTests() => _history = new(_done);

    [Fact]
    public void Changes_are_undone_and_redone_in_order_and_a_new_one_ends_the_way_forward()
    {
        Assert.False(_history.RollCommand(out string nothing));
        Assert.Equal("", nothing);

        _history.ExecuteCommand(new Edit("A", _done));
        _history.ExecuteCommand(new Edit("B", _done));
        _history.RollCommand(out _);
        _history.RollCommand(out _);
        Assert.True(_history.ReDoCommand(out string redone));
        Assert.Equal("A", redone);

        // B is still waiting to be redone, so the new command drops it.
        _history.ExecuteCommand(new Edit("C", _done));
        Assert.False(_history.ReDoCommand(out _));
        _history.RollCommand(out _);
        // At this point A is done and C undone; Clear drops both, A first.
        _history.Clear();
        Assert.Equal("do A, do B, undo B, undo A, redo A, do C, drop B, undo C, drop A, drop C", string.Join(", ", _done));
    }

    [Fact]
    public void A_change_that_cannot_be_undone_stays_done()
    {
        _history.ExecuteCommand(new Edit("stuck", _done));
        Assert.Throws<InvalidOperationException>(() => _history.RollCommand(out _));
        Assert.Single(_history.ExecutedCommands);
        Assert.Empty(_history.RolledCommands);
    }

    private sealed class Edit(string name, List<string> done) : BaseGameModeCommand<List<string>>
    {
        public override void OnExecute(List<string> gameMode, bool isReDo) => gameMode.Add($"{(isReDo ? "redo" : "do")} {name}");
        /// <summary>
        /// The exception is thrown before Add is called, so a failed undo leaves no entry.
        /// </summary>
        public override void OnRollExecute(List<string> gameMode) => gameMode.Add(name == "stuck" ? throw new InvalidOperationException() : $"undo {name}");
        public override void Dispose() => done.Add($"drop {name}");
        public override string GetName() => name;
    }
}
