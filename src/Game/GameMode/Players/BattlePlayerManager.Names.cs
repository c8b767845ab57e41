namespace Vantrel.Core;

public sealed partial class BattlePlayerManager
{
    /// <summary>Names for bots.</summary>
    public static readonly IReadOnlyList<string> botName = BotNames.All;

    /// <summary>Names for bots in the supervised edition.</summary>
    public static readonly IReadOnlyList<string> supervisedBotName =
    [
        "铁甲老兵", "山谷来客", "慢热坦克手", "钢铁豌豆", "北风之刃", "履带工程师", "深夜装填手", "一号车长", "泥潭勇士", "黄昏哨兵", "麦田守望者", "老炮不响", "弹无虚发88",
        "沉默炮塔", "河谷渔夫", "齿轮先生", "雪地足迹", "左翼突击", "松林猎手", "铁皮茶壶", "晨雾行者", "转角遇装甲", "石桥守卫", "无名装填手", "风起云涌7", "百步穿甲",
        "柴油味早餐", "半路修履带", "红砖厂老王", "远山灯火", "铁道游骑12"
    ];
}
