namespace Game.Data;

public partial class MonsterWikiEntityGen
{
    public List<string> Advantages =>
        new List<string> { Advantage1, Advantage2, Advantage3 }.FindAll(advantage => advantage.Length > 0);

    public string GetAttackType() => AttackType switch { 1 => "近战", 2 => "远程", _ => "" };
}
