namespace Vantrel.Core.GameMode;

/// <summary>What a workshop answers to an order that came from a tool and not from its screen.</summary>
/// <param name="Ok">It has been done.</param>
/// <param name="Message">The reply, or why it was refused.</param>
/// <param name="CommandsPushed">So many steps can be undone for it.</param>
public readonly record struct WorkshopOpResult(bool Ok, string Message, int CommandsPushed)
{
    public static WorkshopOpResult Success(string message, int commandsPushed = 0) => new(true, message, commandsPushed);
    public static WorkshopOpResult Fail(string message) => new(false, message, 0);
}
