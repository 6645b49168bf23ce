# Prints which functions the headers of a folder declare without anybody defining them. Arguments: the folder, and the
# readable names of what the library exports. Reads those of all that is declared and has no symbol.
use strict;

sub read_file { open my $file, '<', $_[0] or die "$_[0]: $!"; local $/; <$file> }

my ($folder, $exported) = @ARGV;
my $library = read_file($exported);
my (%made_on_demand, %instances, %is_defined);
for my $header (split /\n/, `find '$folder' -name '*.h'`) {
    my $text = read_file($header);
    $text =~ s{//.*}{}g;
    # What the compiler makes itself has no symbol before somebody calls it: X(...), ~X(), and operators of X.
    $made_on_demand{"$2::$1"} = 1 while $text =~ /(~?(\w+))\([^;()]*\)[^;()]*= (?:default|delete);/g;
    $made_on_demand{"$2::$1"} = 1 while $text =~ /(operator=+)\((?:const )?(\w+)[^;]*= (?:default|delete);/g;
    # Of a class template, the library has the instances that the headers promise.
    $instances{$1} = 1 while $text =~ /^extern template (?:class|struct) (.*);/mg;
    # A function template is looked for by its name.
    $is_defined{$1} ||= $2 eq '{'
        while $text =~ /^template <.*>\n(?!class|struct|using)[^;{(]*?(\w+)\([^;{]*([;{])/mg;
}
delete $is_defined{GetSpace}; # which only decltype asks
print "$_<...>\n" for grep { !$is_defined{$_} && $library !~ /\b$_</ } sort keys %is_defined;

while (my $function = <STDIN>) {
    # The scope, the class with its arguments, and the function. Without a class it is a friend that a template defines.
    $function =~ /^(?:\w+::)*?(\w+)(<.*>)?::(~?\w+|operator[^\w(]+)(?:\[.*\])?\(/ or next;
    my ($class, $arguments, $name) = ($1, $2, $3);
    next if $function =~ /^(std|__\w+)::/ || $made_on_demand{"$class\::$name"};
    next if $arguments && !$instances{"$class$arguments"} || $name =~ /^operator/ && $class =~ /^[a-z]+$/;
    print $function;
}
