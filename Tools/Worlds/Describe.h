// Tells those who write worlds what there is: the members of a record, with their defaults and choices.
#pragma once

#include <string>

#include "Veltra/Records/FieldList.h"

// A line for each member, as it would be written in a world.
std::string DescribeRecord(CVMember record);

// Entity classes, actions and conditions whose names contain the word, and the kind of node that is called so.
std::string DescribeAll(const std::string& word);
