namespace Vantrel.Core;

public static class BotAPI
{
    /// <summary>Teaches a bot whose vehicle stands ready to take zones. Which one, the task says.</summary>
    public static CaptureZoneTask AddCaptureTaskToBot(TankBotTaskLogic logic) => logic.GetContainer()!.AddTask<CaptureZoneTask>();
}
