namespace Vantrel.Core;

/// <summary>The rules of battles without a network, which the choice of a battle shows too.</summary>
public sealed class GameSettingGameModeXmlComponent : GameSettingXmlComponent
{
    protected override void AddRows(SettingRows rows)
    {
        rows.AddSection("GameMode");
        BattleRuleRows.AddTo(rows, Fill);
    }

    protected override void Apply() => CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
}
