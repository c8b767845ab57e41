namespace Vantrel.Core.GameMode;

/// <summary>Result of a workshop command from an automation tool.</summary>
/// <param name="Ok">Whether the command was executed.</param>
/// <param name="Message">The reply, or the reason for a refusal.</param>
/// <param name="CommandsPushed">Number of undoable commands that were added to the history.</param>
public readonly record struct WorkshopOpResult(bool Ok, string Message, int CommandsPushed)
{
    public static WorkshopOpResult Success(string message, int commandsPushed = 0) => new(true, message, commandsPushed);
    public static WorkshopOpResult Fail(string message) => new(false, message, 0);
}
